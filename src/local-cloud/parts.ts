import type { Clock } from '../foundation/clock.ts';
import type { ObjectStore } from './attachments/objectStore.ts';
import type { BackendMethods } from './backend/methods.ts';
import type { Boxes } from './box/boxes.ts';
import type { Conversations } from './conversations/conversations.ts';
import type { WatchStreams } from './conversations/watchStreams.ts';
import type { GatewayCommands } from './gateway/command.ts';
import type { CardAsks, ScriptsByTopic } from './scripted-bot/scriptFor.ts';
import type { WebsitePages } from './sign-in/website.ts';
import type { CardPhotoOutcome } from './vault/lookupMethods.ts';
import type { Accounts } from './world/accounts.ts';
import type { AccountSetup } from './world/setup/accountSetup.ts';

/** What every area can build on. */
export interface CloudParts {
  clock: Clock;
  accounts: Accounts;
  boxes: Boxes;
  conversations: Conversations;
  watchStreams: WatchStreams;
  objectStore: ObjectStore;
  habits: Habits;
  /** The feature gates of all areas. */
  gates: Readonly<Record<string, boolean>>;
  gatewayUrl: () => string;
  websiteUrl: () => string;
}

/** Switches that tests turn. */
export interface Habits {
  /** Whether a prompt shows in the transcript only once its reply is on the way. */
  echoesAfterReply: boolean;
  /** What an account has when its user first signs in. */
  newAccounts: AccountSetup;
  /** What comes of reading a card's photos; "read" when left out. */
  cardPhotoOutcome?: CardPhotoOutcome;
  /** Whether every vault refuses new items. */
  isVaultFull?: boolean;
}

/** What one subject adds to the cloud. */
export interface CloudArea {
  methods?: readonly BackendMethods[];
  commands?: GatewayCommands;
  scripts?: ScriptsByTopic;
  asks?: CardAsks;
  pages?: WebsitePages;
  gates?: Record<string, boolean>;
}
