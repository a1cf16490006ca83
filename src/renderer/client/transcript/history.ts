import { isHiddenEntry } from '../../../card-formats/hiddenEntries.ts';
import type { TranscriptEntry } from '../../../card-formats/transcriptEntry.ts';
import { foldDelta, type TranscriptDelta } from './foldDelta.ts';
import { threadOfEntry } from '../entries/entryThreads.ts';
import { isResentEcho } from './echoes.ts';

/** The oldest end of the known entries. */
export interface OlderEdge {
  /** `unavailable`: older entries may exist, but the source can't give them. */
  cursor: { kind: 'more'; beforeSeq: number } | { kind: 'exhausted' } | { kind: 'unavailable' };
  /** Time of the entry just before the oldest known one. */
  precedingTimestampMs: number | null;
}

/** All that is known before the window. Its facts are worked out once, so that no event has to go through it. */
export interface TranscriptHistory extends OlderEdge {
  entries: readonly TranscriptEntry[];
  hasTeamSetupRows: boolean;
  hasThreads: boolean;
  resentEchoes: readonly TranscriptEntry[];
}

export const isTeamSetupRow = (entry: TranscriptEntry): boolean =>
  entry.kind === 'event' && entry.event.type === 'team-shared' && !isHiddenEntry(entry);

export const isInThread = (entry: TranscriptEntry): boolean => threadOfEntry(entry) !== null;

export const historyOf = (
  entries: readonly TranscriptEntry[],
  { cursor, precedingTimestampMs }: OlderEdge,
): TranscriptHistory => ({
  entries,
  cursor,
  precedingTimestampMs,
  hasTeamSetupRows: entries.some(isTeamSetupRow),
  hasThreads: entries.some(isInThread),
  resentEchoes: entries.filter(isResentEcho),
});

export const transcriptStart: OlderEdge = { cursor: { kind: 'exhausted' }, precedingTimestampMs: null };
export const emptyHistory = historyOf([], transcriptStart);

export const edgeOfPage = (page: { nextBeforeSeq?: number; precedingTimestampMs?: number }): OlderEdge =>
  page.nextBeforeSeq === undefined
    ? transcriptStart
    : {
        cursor: { kind: 'more', beforeSeq: page.nextBeforeSeq },
        precedingTimestampMs: page.precedingTimestampMs ?? null,
      };

export const edgeBefore = (
  first: TranscriptEntry | undefined,
  precedingTimestampMs: number | null,
): OlderEdge => ({
  cursor: first?.seq === undefined ? { kind: 'unavailable' } : { kind: 'more', beforeSeq: first.seq },
  precedingTimestampMs,
});

export function patchHistory(history: TranscriptHistory, delta: TranscriptDelta): TranscriptHistory {
  const entries = foldDelta(history.entries, delta);
  return entries === history.entries ? history : historyOf(entries, history);
}

export const withoutPaging = (history: TranscriptHistory): TranscriptHistory => ({
  ...history,
  cursor: { kind: 'unavailable' },
});
