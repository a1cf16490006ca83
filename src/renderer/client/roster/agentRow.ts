import type { AgentLiveState } from '../../../contracts/coordinator/serverAgentState.ts';
import type { BotPerson, BotSuggestion, BotTeamFacts } from '../../../contracts/host/serverRoster.ts';
import type { VoiceSettings } from '../../../foundation/model/bots/voiceSettings.ts';
import type { EntryPreview, LastEntry } from '../../../foundation/model/previews/entryPreview.ts';
import { structuralEquals } from '../../../foundation/resources/structuralEquals.ts';

/** One Bot as the pages show it. What no source says of it is left out. */
export interface AgentRow
  extends Omit<AgentLiveState, 'isRetrying' | 'boxHandoff'>,
    BotTeamFacts,
    VoiceSettings {
  id: string;
  name: string;
  /** `user`, or `app` for a name made from a prompt. Absent for a group that goes by its members. */
  namedBy?: string;
  description: string;
  title: string;
  purpose?: string;
  avatarShape?: string;
  avatarColor?: string;
  avatarVersion?: string | null;
  avatarPhoto?: string | null;
  avatarDataUrl: string | null;
  createdAt: number;
  updatedAt: number;
  path: string;
  isActive: boolean;
  isRetrying?: boolean;
  boxHandoff?: NonNullable<AgentLiveState['boxHandoff']> | null;

  lastEntry: LastEntry | null;
  lastMessagePreviewSource?: EntryPreview;
  lastMessageId: string | null;
  newestEntryId?: string | null;
  hasUnread: boolean;
  unreadCount?: number;
  unreadThreadCount?: number;
  lastViewedAt?: number;
  lastActivityAt?: number;
  localActivityAt?: number;

  notificationsEnabled?: boolean;
  notifyOnUpdatesEnabled?: boolean;
  draftingDisabled?: boolean;
  isHiddenFromSidebar?: boolean;
  isRemovedFromSidebar?: boolean;
  /** `dev`: made by the developers' own tools. */
  origin?: 'user' | 'dev';
  /** Absent for Bots in the user's box. */
  harness?: string;
  isGroup: boolean;
  isMessagingGroupBot?: boolean;
  memberIds: readonly string[];
  people?: (BotPerson & { avatarDataUrl?: string | null })[];
  teamRank?: number;
  addedUserCount?: number;
  teamsConnected?: boolean;
  suggestions?: readonly BotSuggestion[];
  /** Epoch of the roster that the row came with. */
  snapshotEpoch?: string;
}

export const SERVER_HARNESS = 'temporal';

export const isServerHosted = (row: { harness?: string } | undefined): boolean =>
  row?.harness === SERVER_HARNESS;

export const isOwn = (agent: AgentRow): boolean => agent.viewerIsOwner !== false;

/** Whether the user may change the Bot's name, and whatever else belongs to the Bot itself, such as its voice. */
export const canRename = (agent: AgentRow): boolean => isOwn(agent) || agent.viewerCanManage === true;

/** A Bot of which nothing is known but its id. */
export const blankRow = (id: string): AgentRow => ({
  id,
  name: '',
  description: '',
  title: '',
  avatarDataUrl: null,
  createdAt: 0,
  updatedAt: 0,
  path: `/agents/${id}`,
  isActive: false,
  isRunning: false,
  isRunningTurn: false,
  isComposingMessage: false,
  awaitingUserResponse: null,
  lastEntry: null,
  lastMessageId: null,
  hasUnread: false,
  isGroup: false,
  memberIds: [],
});

type OptionalField = {
  [Field in keyof AgentRow]-?: undefined extends AgentRow[Field] ? Field : never;
}[keyof AgentRow];

/** A field that holds `undefined` is left as it is. */
export type RowChanges = { readonly [Field in keyof AgentRow]?: AgentRow[Field] | undefined };

/** The row with the changes and without the `dropped` fields. If nothing differs, the same object. */
export function changeRow(
  row: AgentRow,
  changes: RowChanges,
  dropped: readonly OptionalField[] = [],
): AgentRow {
  const next = { ...row };
  for (const field of dropped) delete next[field];
  for (const [field, value] of Object.entries(changes))
    if (value !== undefined) Object.assign(next, { [field]: value });
  return structuralEquals(row, next) ? row : next;
}

/** Picks those of the fields that the record has. */
export function fieldsOf<Source extends object, Field extends keyof Source>(
  source: Source,
  fields: readonly Field[],
): Partial<Pick<Source, Field>> {
  const picked: Partial<Pick<Source, Field>> = {};
  for (const field of fields) if (source[field] !== undefined) picked[field] = source[field];
  return picked;
}

/** These are there only while they hold, so a new state without one ends it. */
export const LIVE_DETAILS = [
  'currentActivity',
  'runningSessionIds',
  'awaitingSessionIds',
  'workingTaskSessionIds',
  'activeGroupMemberId',
  'groupTurns',
  'endedTurn',
] as const;

export const VOICE_FIELDS = ['voiceId', 'voiceSpeed', 'voiceLanguage'] as const;

/** Since when a chat has news. Null for one that the user has only marked as unread. */
export function unreadSinceOf(
  row: Pick<AgentRow, 'hasUnread' | 'lastViewedAt' | 'lastActivityAt'> | null | undefined,
): number | null {
  if (!row?.hasUnread || row.lastViewedAt === undefined) return null;
  return (row.lastActivityAt ?? Infinity) > row.lastViewedAt ? row.lastViewedAt : null;
}
