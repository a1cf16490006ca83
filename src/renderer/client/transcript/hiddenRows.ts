import type { TranscriptEntry } from '../../../card-formats/transcriptEntry.ts';
import type { HIDDEN_ROW_REASONS } from '../../../contracts/host/reportValues.ts';
import { entryKeyOf } from '../entries/entryKey.ts';

/** Entries that share their id with another one, which the source should never give. */
export interface RowsHiddenReport {
  reason: (typeof HIDDEN_ROW_REASONS)[number];
  rowKind: string;
  hiddenRows: number;
  twinIds: number;
}

export type ReportHiddenRows = (
  reason: RowsHiddenReport['reason'],
  entries: readonly TranscriptEntry[],
) => void;

const REMEMBERED_KEYS = 512;

/** Reports each entry once, and falls silent once its memory is full. */
export function createHiddenRowsReporter(send: (report: RowsHiddenReport) => void): ReportHiddenRows {
  const reported = new Set<string>();
  const remember = (key: string) =>
    reported.size < REMEMBERED_KEYS && !reported.has(key) && reported.add(key);
  return (reason, entries) => {
    const news = entries.filter((entry) => remember(entryKeyOf(entry)));
    for (const [rowKind, rows] of Map.groupBy(news, ({ kind }) => kind))
      send({ reason, rowKind, hiddenRows: rows.length, twinIds: new Set(rows.map(({ id }) => id)).size });
  };
}
