import type { TranscriptEntry } from '../../../card-formats/transcriptEntry.ts';
import { areJsonValuesEqual } from '../../../foundation/validate/json.ts';

export type EntryName = Pick<TranscriptEntry, 'id' | 'seq'>;

export type TranscriptDelta =
  | { type: 'appended' | 'updated'; entry: TranscriptEntry }
  | ({ type: 'removed' } & EntryName)
  | { type: 'cleared' }
  /** Changes nothing, but takes its place in the order, so that the events after it still count. */
  | { type: 'malformed' };

/** An id may be used twice; the sequence numbers then tell the two apart. */
export const isSameEntry = (a: EntryName, b: EntryName): boolean =>
  a.id === b.id && (a.seq === undefined || b.seq === undefined || a.seq === b.seq);

/** An entry always comes whole, so a field that it lacks is gone. Only what identifies it is kept. */
export function mergeEntry(held: TranscriptEntry, incoming: TranscriptEntry): TranscriptEntry {
  const { seq = held.seq, clientNonce = held.clientNonce } = incoming;
  const merged = {
    ...incoming,
    ...(seq !== undefined && { seq }),
    ...(clientNonce !== undefined && { clientNonce }),
  };
  return areJsonValuesEqual(held, merged) ? held : merged;
}

/** Gives the same list back when the delta changes nothing in it. */
export function foldDelta(
  entries: readonly TranscriptEntry[],
  delta: TranscriptDelta,
): readonly TranscriptEntry[] {
  switch (delta.type) {
    case 'appended':
    case 'updated': {
      const { entry } = delta;
      if (!entries.some((held) => isSameEntry(held, entry)))
        return delta.type === 'appended' ? [...entries, entry] : entries;
      const merged = entries.map((held) => (isSameEntry(held, entry) ? mergeEntry(held, entry) : held));
      return areSameObjects(merged, entries) ? entries : merged;
    }
    case 'removed': {
      const left = entries.filter((held) => !isSameEntry(held, delta));
      return left.length === entries.length ? entries : left;
    }
    case 'cleared':
      return [];
    case 'malformed':
      return entries;
  }
}

/** Compares from the end, where transcripts change. */
export function areSameObjects(a: readonly unknown[], b: readonly unknown[]): boolean {
  if (a === b) return true;
  if (a.length !== b.length) return false;
  for (let index = a.length - 1; index >= 0; index--) if (a[index] !== b[index]) return false;
  return true;
}
