import { createHash, randomBytes } from 'node:crypto';
import type { MessageInitShape } from '@bufbuild/protobuf';
import type { ForeverBoxStatus } from '../../contracts/coordinator/foreverBox.ts';
import type { ComputerAction } from '../../contracts/coordinator/watchChanges.ts';
import type { PageEvents } from '../../contracts/coordinator/pageEvents.ts';
import type { Clock } from '../../foundation/clock.ts';
import { createListeners, type Listeners } from '../../foundation/ports/listeners.ts';
import type { OrvoBotTranscriptWatchPageTitleChangedSchema } from '../../proto/duzaziru/v1/transcripts_pb.js';
import type { Bot } from './bot.ts';
import { type Bots, type BotsRecord, openBots, type RosterChange } from './bots.ts';
import { type Files, openFiles } from './files.ts';
import { Refused } from './refused.ts';
import type { SavedState } from './savedState.ts';
import type { SettingsField } from './settings.ts';
import { botIds, startingBotIdFor } from './setup/startingIds.ts';
import { teamsOf } from './teams.ts';
import { joinThreads } from './joinThreads.ts';
import {
  newTranscriptRecord,
  openTranscript,
  type Transcript,
  type TranscriptChange,
  type TranscriptRecord,
} from './transcript.ts';

export interface Identity {
  authId: string;
  userId: number;
  email: string;
  firstName: string;
  lastName: string;
}

export const nameOf = ({ firstName, lastName }: Identity): string => `${firstName} ${lastName}`.trim();

export interface TurnFailure {
  agentId: string;
  sessionId: string;
  turnId: string;
  /** One of the app's failure codes, such as "rate_limit". */
  code: string;
  summary: string;
  /** The prompt that began the turn. */
  promptSeq: number;
}

/** What a Bot has besides its conversations. */
export type WorkChannel =
  | 'agent-tasks-changed'
  | 'agent-meetings-changed'
  | 'automations-changed'
  /** Stands for any of its plugins, one of which holds its own skills. */
  | 'bot-skills-changed'
  | 'bot-secrets-changed'
  | 'subagents'
  | 'library-docs';

/** What those who watch an account hear of, in the order in which it happened. */
export type WorldChange =
  | { kind: 'transcript'; transcript: Transcript; change: TranscriptChange }
  | { kind: 'bot'; bot: Bot }
  | { kind: 'roster'; bot: Bot; change: RosterChange }
  | { kind: 'settings'; fields: SettingsField[] }
  | { kind: 'computer'; status: ForeverBoxStatus }
  | { kind: 'computer-action'; action: ComputerAction }
  | { kind: 'call-news'; news: PageEvents['voice-call-nudge'] }
  | { kind: 'box-away' }
  /** The box sleeps, is rebuilt, or runs again. */
  | { kind: 'box-state' }
  | { kind: 'teams' }
  | { kind: 'work'; agentId: string; channel: WorkChannel }
  /** A canvas or document has another title, other content or other data. */
  | { kind: 'page'; change: MessageInitShape<typeof OrvoBotTranscriptWatchPageTitleChangedSchema> }
  | { kind: 'turn-failed'; failure: TurnFailure };

/** A user with Bots and conversations. */
export interface CloudAccount {
  identity: Identity;
  /** Tokens of the user's box. */
  boxTokens: { gateway: string; port: string };
  bots: Bots;
  files: Files;
  /** Made when first asked for. With a teammate's Bot, the default session is the user's own. */
  transcript(agentId: string, sessionId?: string): Transcript;
  /** The one that has this entry, for calls that name no session. */
  transcriptWith(agentId: string, entryId: string): Transcript | undefined;
  dropTranscripts(agentId: string): void;
  changes: Listeners<[WorldChange]>;
  /** All accounts of the cloud, for what one of them shares with others. */
  allAccounts(): readonly CloudAccount[];
  /** Saved data of one subject, kept under a name of its own. */
  keep<T extends object>(name: string, initial: () => T): T;
}

export interface Accounts {
  all(): readonly CloudAccount[];
  /** Whoever signs in with a new address gets a fresh account. */
  ofEmail(email: string): CloudAccount;
  /** Tells of each fresh account, once it is set up. */
  created: Listeners<[CloudAccount]>;
  ofAuthId(authId: string): CloudAccount | undefined;
  ofGatewayToken(token: string): CloudAccount | undefined;
}

interface AccountRecord {
  identity: Identity;
  boxTokens: { gateway: string; port: string };
}

export function openAccounts(deps: {
  state: SavedState;
  clock: Clock;
  /** Gives a new account what it begins with. */
  setUp: (account: CloudAccount, accounts: Accounts) => void;
}): Accounts {
  const { state, clock } = deps;
  const records = state.keep<AccountRecord[]>('accounts', () => []);
  const allAccounts = (): readonly CloudAccount[] => accounts;
  const accounts = records.map((record) => openAccount(record, { state, clock, allAccounts }));
  const created = createListeners<[CloudAccount]>();
  const namedPerson = (email: string) =>
    accounts
      .flatMap((account) => teamsOf(account).all.flatMap(({ people = [] }) => people))
      .find((person) => person.email === email);

  const opened: Accounts = {
    all: allAccounts,
    created,
    ofEmail(address) {
      const email = address.trim().toLowerCase();
      const known = accounts.find((account) => account.identity.email === email);
      if (known) return known;
      const { userId = records.length + 1, displayName } = namedPerson(email) ?? {};
      const record = { identity: identityOf(email, userId, displayName), boxTokens: newBoxTokens() };
      records.push(record);
      const account = openAccount(record, { state, clock, allAccounts });
      accounts.push(account);
      deps.setUp(account, opened);
      created.tell(account);
      state.saveSoon();
      return account;
    },
    ofAuthId: (authId) => accounts.find((account) => account.identity.authId === authId),
    ofGatewayToken: (token) => accounts.find((account) => account.boxTokens.gateway === token),
  };
  return opened;
}

function openAccount(
  record: AccountRecord,
  deps: Pick<CloudAccount, 'allAccounts'> & { state: SavedState; clock: Clock },
): CloudAccount {
  const { state, clock, allAccounts } = deps;
  const keep = <T extends object>(name: string, initial: () => T) =>
    state.keep(`${record.identity.authId}/${name}`, initial);
  const changes = createListeners<[WorldChange]>();
  const tell = (change: WorldChange) => {
    state.saveSoon();
    changes.tell(change);
  };
  const transcriptRecords = keep<TranscriptRecord[]>('transcripts', () => []);
  const open = (of: TranscriptRecord) => {
    const transcript: Transcript = openTranscript(of, {
      now: clock.now,
      changed: (change) => tell({ kind: 'transcript', transcript, change }),
    });
    return transcript;
  };
  joinThreads(transcriptRecords, keep);
  const transcripts = new Map(transcriptRecords.map((held) => [keyOf(held), open(held)]));

  const account: CloudAccount = {
    ...record,
    allAccounts,
    keep,
    changes,
    files: openFiles(
      keep('files', () => ({})),
      state.blobs,
    ),
    bots: openBots(
      keep<BotsRecord>('bots', () => ({ bots: [], activeId: startingBotIdFor(record.identity, botIds.box) })),
      {
        now: clock.now,
        changed: (bot) => tell({ kind: 'bot', bot }),
        rosterChanged: (bot, change) => tell({ kind: 'roster', bot, change }),
      },
    ),
    transcriptWith(agentId, entryId) {
      const bot = account.bots.find(agentId);
      const host = bot?.memberIds && hostOfRoom(account, bot);
      if (host && host !== account) return host.transcriptWith(agentId, entryId);
      return [...transcripts.values()].find((one) => one.record.agentId === agentId && one.find(entryId));
    },
    dropTranscripts(agentId) {
      for (const held of transcriptRecords.filter((one) => one.agentId === agentId)) {
        transcriptRecords.splice(transcriptRecords.indexOf(held), 1);
        transcripts.delete(keyOf(held));
      }
    },
    transcript(agentId, asked) {
      const bot = account.bots.find(agentId);
      const host = bot?.memberIds && hostOfRoom(account, bot);
      if (host && host !== account) return host.transcript(agentId, asked);
      const sessionId = bot?.owner?.sessionId ?? '';
      if (asked && asked !== sessionId) throw new Refused('not-found', `There is no session ${asked}.`);
      const known = transcripts.get(keyOf({ agentId, sessionId }));
      if (known) return known;
      const fresh = newTranscriptRecord(agentId, sessionId);
      transcriptRecords.push(fresh);
      const transcript = open(fresh);
      transcripts.set(keyOf(fresh), transcript);
      return transcript;
    },
  };
  return account;
}

/** Whose account a group chat takes place in. */
export const hostOfRoom = (account: CloudAccount, { owner }: Bot): CloudAccount =>
  (owner && account.allAccounts().find(({ identity }) => identity.userId === owner.userId)) ?? account;

const keyOf = ({ agentId, sessionId }: Pick<TranscriptRecord, 'agentId' | 'sessionId'>) =>
  `${agentId}/${sessionId}`;

function identityOf(email: string, userId: number, name = email.split('@')[0] ?? ''): Identity {
  const names = name
    .split(/[._+ -]+/)
    .filter((part) => part !== '')
    .map((part) => part.charAt(0).toUpperCase() + part.slice(1));
  const digest = createHash('sha256').update(email).digest('hex');
  return {
    authId: `user_${digest.slice(0, 24)}`,
    userId,
    email,
    firstName: names[0] ?? 'Ada',
    lastName: names.slice(1).join(' '),
  };
}

const newBoxTokens = () => ({
  gateway: randomBytes(24).toString('base64url'),
  port: randomBytes(24).toString('base64url'),
});
