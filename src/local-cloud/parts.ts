import type { Clock } from '../foundation/clock.ts';
import type { AccessHabits } from './account/accessStatusMethods.ts';
import type { ObjectStore } from './attachments/objectStore.ts';
import type { BackendMethods } from './backend/methods.ts';
import type { Boxes } from './box/boxes.ts';
import type { RebuildOutcome } from './box/rebuilds.ts';
import type { Conversations } from './conversations/conversations.ts';
import type { WatchStreams } from './conversations/watchStreams.ts';
import type { EgressPolicyHabit } from './egress/area.ts';
import type { Tunnels } from './egress/tunnels.ts';
import type { GatewayCommands } from './gateway/command.ts';
import type { McpHabits } from './mcp/habits.ts';
import type { CardAsks, ScriptsByTopic } from './scripted-bot/scriptFor.ts';
import type { SharingHabits } from './sharing/habits.ts';
import type { WebsitePages } from './sign-in/website.ts';
import type { CardPhotoOutcome } from './vault/lookupMethods.ts';
import type { SpeechHabits } from './speech/area.ts';
import type { TextingHabits } from './texting/area.ts';
import type { UpdateHabits } from './updates/habits.ts';
import type { VoiceHabits } from './voice/area.ts';
import type { SpeechService } from './voice/speechService.ts';
import type { WalletHabits } from './wallet/habits.ts';
import type { Accounts } from './world/accounts.ts';
import type { AccountSetup } from './world/setup/accountSetup.ts';
import type { GatewayPaths } from './gateway/gatewayServer.ts';
import type { GatewaySockets } from './gateway/gatewaySockets.ts';
import type { CallHandler } from './serving/desk.ts';
import type { Sessions } from './sign-in/sessions.ts';
import type { ComputerHabits } from './user-computer/computer.ts';

/** What every area can build on. */
export interface CloudParts {
  clock: Clock;
  accounts: Accounts;
  sessions: Sessions;
  boxes: Boxes;
  tunnels: Tunnels;
  conversations: Conversations;
  watchStreams: WatchStreams;
  objectStore: ObjectStore;
  speech: SpeechService;
  habits: Habits;
  /** The feature gates of all areas. */
  gates: Readonly<Record<string, boolean>>;
  backendUrl: () => string;
  gatewayUrl: () => string;
  websiteUrl: () => string;
  screenUrl: () => string;
  speechUrl: () => string;
  /** Brings an answer given in the browser back to the app. Gives the lead of the page that says so, as HTML. */
  leadBack: (link: string) => string;
}

/** Switches that tests turn. */
export interface Habits {
  /** Whether a prompt shows in the transcript only once its reply is on the way. */
  echoesAfterReply: boolean;
  /** What an account has when its user first signs in. */
  newAccounts: AccountSetup;
  /** What comes of reading a card's photos; "read" when left out. */
  cardPhotoOutcome?: CardPhotoOutcome;
  /** What comes of rebuilding a box; "done" when left out. */
  rebuildOutcome?: RebuildOutcome;
  /** How long each step of a rebuild takes; as long as people can follow when left out. */
  rebuildStepMs?: number;
  /** Whether the partner signs people in, as in a deployment of its own. */
  hasPartnerSignIn?: boolean;
  /** Whether users without a main Bot are asked to choose one, from their next start on. */
  asksForMainBot?: boolean;
  /** Whether every vault refuses new items. */
  isVaultFull?: boolean;
  /** Whether the usage settings have their older layout, from the next start on. */
  hasOlderUsageSettings?: boolean;
  access?: AccessHabits;
  computer?: ComputerHabits;
  mcp?: McpHabits;
  sharing?: SharingHabits;
  voice?: VoiceHabits;
  speech?: SpeechHabits;
  wallet?: WalletHabits;
  texting?: TextingHabits;
  updates?: UpdateHabits;
  /** What a box may reach through its user's computer; every public address when left out. */
  egressPolicy?: EgressPolicyHabit;
}

/** What one subject adds to the cloud. */
export interface CloudArea {
  methods?: readonly BackendMethods[];
  /** Paths that the backend answers beside its services. */
  paths?: Record<string, CallHandler>;
  commands?: GatewayCommands;
  gatewayPaths?: GatewayPaths;
  sockets?: GatewaySockets;
  scripts?: ScriptsByTopic;
  asks?: CardAsks;
  pages?: WebsitePages;
  gates?: Record<string, boolean>;
}
