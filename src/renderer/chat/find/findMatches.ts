import type { TranscriptEntry } from '../../../card-formats/transcriptEntry.ts';
import { entryKeyOf } from '../../client/entries/entryKey.ts';
import { classifySendMessageRow, promptLineOf, promptRowKeyOf, runRowKeyOf } from '../rows/classifyCards.ts';
import { contentRunsOf } from '../rows/textRuns.ts';
import { entryFindText, shownTextOf } from './entryFindText.ts';
import { lowerForFind, occurrencesOf } from './rowText.ts';

export interface FindMatches {
  total: number;
  /** One item for each row with a hit, in the order of the transcript. */
  byEntry: readonly { entryId: string; rowKey: string; hits: number }[];
}

type RowTexts = readonly { rowKey: string; text: string }[];

export const NO_MATCHES: FindMatches = { total: 0, byEntry: [] };

const loweredByEntry = new WeakMap<TranscriptEntry, { locale: string; rows: RowTexts }>();

export function loweredRowTextsOf(entry: TranscriptEntry, locale: string): RowTexts {
  const cached = loweredByEntry.get(entry);
  if (cached?.locale === locale) return cached.rows;
  const rows = rowTextsOf(entry).map(({ rowKey, text }) => ({ rowKey, text: lowerForFind(text, locale) }));
  loweredByEntry.set(entry, { locale, rows });
  return rows;
}

function rowTextsOf(entry: TranscriptEntry): RowTexts {
  const whole = { rowKey: entryKeyOf(entry), text: entryFindText(entry) };
  if (entry.kind !== 'send-message') return [whole];
  const kind = classifySendMessageRow(entry, () => false);
  const lead = kind === 'card' ? promptLineOf(entry) : null;
  if (lead !== null) return [{ rowKey: promptRowKeyOf(entry), text: shownTextOf(lead) }, whole];
  const runs = kind === null ? contentRunsOf(entry) : null;
  return (
    runs?.map(({ text }, index) => ({ rowKey: runRowKeyOf(entry, index), text: shownTextOf(text) })) ?? [
      whole,
    ]
  );
}

export function findMatches(entries: readonly TranscriptEntry[], query: string, locale: string): FindMatches {
  if (query.trim() === '') return NO_MATCHES;
  const lowered = lowerForFind(query, locale);
  const byEntry = entries.flatMap((entry) =>
    loweredRowTextsOf(entry, locale).flatMap(({ rowKey, text }) => {
      const hits = occurrencesOf(lowered, text).length;
      return hits > 0 ? { entryId: entry.id, rowKey, hits } : [];
    }),
  );
  const total = byEntry.reduce((sum, { hits }) => sum + hits, 0);
  return total > 0 ? { total, byEntry } : NO_MATCHES;
}
