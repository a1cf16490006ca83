import type { BotPerson } from '../../../contracts/host/serverRoster.ts';
import type { Clock, Handle } from '../../../foundation/clock.ts';
import { structuralEquals } from '../../../foundation/resources/structuralEquals.ts';
import { createDelayPolicy } from '../../../foundation/timing/delay.ts';
import { isUnknownRecord } from '../../../foundation/validate/records.ts';
import { withoutAbsent } from '../../../foundation/withoutAbsent.ts';
import { createPersistedSlice } from '../persistence/persistedSlice.ts';
import type { SliceRegistry } from '../persistence/sliceRegistry.ts';
import { type AgentRow, fieldsOf, VOICE_FIELDS } from './agentRow.ts';
import { parseAgentRows } from './rosterRows.ts';

/** The rows that one account last saw in one team, for the next start. */
export interface SavedRoster {
  restore(): Promise<AgentRow[]>;
  /** Saves at once when a Bot came or went; other changes wait a moment. */
  keep(rows: readonly AgentRow[]): void;
  dispose(): void;
}

export interface SavedRosterDeps {
  registry: SliceRegistry;
  clock: Clock;
  accountSlot: string;
  teamId: number | null;
}

/** While a Bot writes, its row changes with every word. */
const SAVE_DELAY_MS = 1_000;
const MAX_SAVED_ROWS = 2_000;

const withoutPicture = ({ displayName, avatarPhoto, isViewer, userId }: BotPerson): BotPerson =>
  withoutAbsent({ displayName, avatarPhoto, isViewer, userId });

/** What a Bot did when the app closed says nothing about the next start. */
const copyWithoutLiveFacts = (row: AgentRow): Partial<AgentRow> => ({
  ...fieldsOf(row, ['id', 'name', 'namedBy', 'description', 'title', 'purpose', 'origin', 'harness', 'path']),
  ...fieldsOf(row, ['avatarShape', 'avatarColor', 'avatarVersion', 'avatarPhoto', 'createdAt', 'updatedAt']),
  ...fieldsOf(row, ['lastEntry', 'lastMessageId', 'newestEntryId', 'awaitingUserResponse', 'suggestions']),
  ...fieldsOf(row, ['hasUnread', 'unreadCount', 'unreadThreadCount', 'lastViewedAt', 'lastActivityAt']),
  ...fieldsOf(row, ['localActivityAt', 'notificationsEnabled', 'notifyOnUpdatesEnabled', ...VOICE_FIELDS]),
  ...fieldsOf(row, ['isHiddenFromSidebar', 'isRemovedFromSidebar', 'isGroup', 'memberIds']),
  ...fieldsOf(row, ['visibility', 'teamId', 'published', 'isAccessGrantsOnly', 'isAccessOwnerOnly']),
  ...fieldsOf(row, ['viewerIsOwner', 'viewerSessionId', 'viewerCanManage', 'viewerAllowedActions']),
  ...fieldsOf(row, ['automationPolicy', 'botAutoReview', 'isTeamDefault', 'ownerDisplayName']),
  ...fieldsOf(row, ['draftingDisabled', 'sharedWithOthers', 'isMessagingGroupBot', 'awaitingSessionIds']),
  ...(row.people && { people: row.people.map(withoutPicture) }),
});

const parseSaved = (value: unknown) =>
  isUnknownRecord(value) && Array.isArray(value.rows) ? { rows: value.rows as unknown[] } : null;

export function createSavedRoster({ registry, clock, accountSlot, teamId }: SavedRosterDeps): SavedRoster {
  const slice = createPersistedSlice({
    registry: { register: (name) => registry.register(name, teamId === null ? {} : { teamId }) },
    slice: 'roster',
    parse: parseSaved,
    ofAnotherVersion: 'clear',
  });
  const delay = createDelayPolicy({ name: 'roster-save', delayMs: SAVE_DELAY_MS, clock });
  const copies = new WeakMap<AgentRow, Partial<AgentRow>>();
  let newest: readonly AgentRow[] = [];
  let written: unknown[] | null = null;
  let timer: Handle | null = null;

  const copyOf = (row: AgentRow) => {
    if (!copies.has(row)) copies.set(row, copyWithoutLiveFacts(row));
    return copies.get(row);
  };
  const save = () => {
    timer?.dispose();
    timer = null;
    const rows = newest.slice(0, MAX_SAVED_ROWS).map(copyOf);
    if (structuralEquals(rows, written)) return;
    written = rows;
    slice.write({ rows });
  };

  return {
    restore: async () => parseAgentRows((await slice.restore(accountSlot))?.rows ?? []),
    keep(rows) {
      if (rows === newest && written) return;
      const hasOtherBots = rows.length !== newest.length;
      newest = rows;
      if (hasOtherBots) save();
      else timer ??= delay.arm(save);
    },
    dispose() {
      timer?.dispose();
      slice.dispose();
    },
  };
}
