import type { SendMessageEntry } from '../../../card-formats/transcriptEntry.ts';
import { splitProseTables } from '../markdown/tables/splitProseTables.ts';
import { entryTextOf, payloadListOf } from './entryTraits.ts';

/** A slice of a message that is drawn as a row of its own. */
export type ContentRun = { text: string; isLast: boolean } & (
  | { kind: 'prose' | 'table' }
  | { kind: 'media'; images: readonly unknown[] }
);

const runsByEntry = new WeakMap<SendMessageEntry, readonly ContentRun[] | null>();

/** Null for a message that is drawn whole: only tables, which may be wider than the prose, take one apart. */
export function contentRunsOf(entry: SendMessageEntry): readonly ContentRun[] | null {
  let runs = runsByEntry.get(entry);
  if (runs === undefined) {
    runs = splitIntoRuns(entry);
    runsByEntry.set(entry, runs);
  }
  return runs;
}

function splitIntoRuns(entry: SendMessageEntry): ContentRun[] | null {
  const segments = splitProseTables(entryTextOf(entry) ?? '', entry.streaming);
  if (!segments) return null;
  const images = payloadListOf(entry, 'images');
  const runs = images.length > 0 ? [...segments, { kind: 'media' as const, text: '', images }] : segments;
  return runs.map((run, index) => ({ ...run, isLast: index === runs.length - 1 }));
}
