import type { FindMatches } from './findMatches.ts';
import type { FindHit } from './rowText.ts';

export interface FindCursor extends FindHit {
  entryId: string;
  /** From 1. */
  ordinal: number;
}

/** Counts round: the hit after the last is the first. */
export function cursorAt({ total, byEntry }: FindMatches, wanted: number): FindCursor | null {
  const ordinal = ((wanted - 1 + total) % total) + 1;
  let before = 0;
  for (const { entryId, rowKey, hits } of byEntry) {
    if (ordinal <= before + hits) return { entryId, rowKey, ordinal, occurrence: ordinal - before - 1 };
    before += hits;
  }
  return null;
}

/** The same hit among other matches, as after an older page has landed. Null once it is gone. */
export function cursorOn(matches: FindMatches, { rowKey, occurrence }: FindHit): FindCursor | null {
  let before = 0;
  for (const row of matches.byEntry) {
    if (row.rowKey === rowKey && occurrence < row.hits) return cursorAt(matches, before + occurrence + 1);
    before += row.hits;
  }
  return null;
}
