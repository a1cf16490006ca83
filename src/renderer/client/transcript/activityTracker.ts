import { structuralEquals } from '../../../foundation/resources/structuralEquals.ts';
import type { AgentRow } from '../roster/agentRow.ts';

export type ActivityRow = Pick<
  AgentRow,
  | 'id'
  | 'isActive'
  | 'updatedAt'
  | 'hasUnread'
  | 'lastViewedAt'
  | 'lastActivityAt'
  | 'lastMessageId'
  | 'lastEntry'
  | 'newestEntryId'
  | 'harness'
>;

/** What a live roster says of a Bot's conversation. */
export interface Vouch {
  newestEntryId: string | null;
  harness: string | undefined;
}

/** Tells from the roster's rows which conversations have moved on. */
export interface ActivityTracker {
  take(row: ActivityRow, isRestored: boolean): { hasMoved: boolean; isVouchChanged: boolean };
  rowOf(agentId: string): ActivityRow | undefined;
  vouchFor(agentId: string): Vouch | undefined;
  harnessOf(agentId: string): 'box' | 'temporal';
  clear(): void;
}

export const newestEntryIdOf = (row: ActivityRow): string | null => row.newestEntryId ?? row.lastMessageId;

export function createActivityTracker(): ActivityTracker {
  const seen = new Map<string, { row: ActivityRow; updatedAt: number; vouch: Vouch | undefined }>();
  return {
    take(row, isRestored) {
      const before = seen.get(row.id);
      const vouch = isRestored
        ? before?.vouch
        : { newestEntryId: newestEntryIdOf(row), harness: row.harness };
      seen.set(row.id, { row, vouch, updatedAt: Math.max(row.updatedAt, before?.updatedAt ?? -Infinity) });
      return {
        hasMoved: before !== undefined && (row.updatedAt > before.updatedAt || hasNews(before.row, row)),
        isVouchChanged: !structuralEquals(before?.vouch, vouch),
      };
    },
    rowOf: (agentId) => seen.get(agentId)?.row,
    vouchFor: (agentId) => seen.get(agentId)?.vouch,
    harnessOf: (agentId) => (seen.get(agentId)?.row.harness === 'temporal' ? 'temporal' : 'box'),
    clear: () => seen.clear(),
  };
}

const hasNews = (before: ActivityRow, row: ActivityRow) =>
  (row.hasUnread && !before.hasUnread) ||
  row.lastMessageId !== before.lastMessageId ||
  (row.newestEntryId ?? null) !== (before.newestEntryId ?? null) ||
  !structuralEquals(row.lastEntry, before.lastEntry);
