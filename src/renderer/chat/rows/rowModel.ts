import { isHiddenEntry } from '../../../card-formats/hiddenEntries.ts';
import type { TranscriptEntry } from '../../../card-formats/transcriptEntry.ts';
import { areJsonValuesEqual } from '../../../foundation/validate/json.ts';
import { entryKeyOf } from '../../client/entries/entryKey.ts';
import { sharedHeadLength } from '../../client/transcript/sharedHead.ts';
import { bearsOnLinks, collectEntryLinks, isApproval } from './entryLinks.ts';
import {
  type ChangedWindow,
  type FoldedRows,
  foldAllEntries,
  foldChangedEntries,
  type RowSplice,
} from './foldEntries.ts';
import { type FoldOptions, foldsAlike } from './foldOptions.ts';
import type { FoldContext } from './foldStep.ts';
import { orderByTimestamp } from './timestamps.ts';
import { entriesOfRow, rowKeyOf, type TranscriptRow } from './transcriptRow.ts';

export interface FoldResult {
  rows: readonly TranscriptRow[];
  /** The rows of the fold before this one. */
  previousRows: readonly TranscriptRow[];
  /** The window in which `rows` and `previousRows` differ. */
  changed: ChangedWindow;
}

export interface RowModel {
  /**
   * The rows depend on the arguments alone, so a render may call this. A row that shows the same as before is the
   * same object, and so is the result when no row has changed.
   */
  fold(entries: readonly TranscriptEntry[], options: FoldOptions): FoldResult;
}

type Entries = readonly TranscriptEntry[];

/** One for each conversation on screen. It finds changes by identity: entries must be replaced, never edited. */
export function createRowModel(): RowModel {
  let context: FoldContext | null = null;
  let folded: FoldedRows = { rows: [], dividerIndex: -1 };
  let result: FoldResult = {
    rows: folded.rows,
    previousRows: [],
    changed: { from: 0, previousTo: 0, to: 0 },
  };
  const keyCounts = new Map<string, number>();

  const hasTwin = (entry: TranscriptEntry) => (keyCounts.get(entryKeyOf(entry)) ?? 0) > 1;

  function countKeys(entries: Entries, step: 1 | -1) {
    for (const key of entries.map(entryKeyOf)) {
      const count = (keyCounts.get(key) ?? 0) + step;
      if (count > 0) keyCounts.set(key, count);
      else keyCounts.delete(key);
    }
  }

  function refold(ordered: Entries, options: FoldOptions): RowSplice {
    const before = context?.ordered ?? [];
    const changed = changedWindowOf(before, ordered);
    const removed = before.slice(changed.from, changed.previousTo);
    const added = ordered.slice(changed.from, changed.to);
    const hadTwins = removed.some(hasTwin);
    countKeys(removed, -1);
    countKeys(added, 1);

    const keepsLinks = ![...removed, ...added].some(bearsOnLinks) && !liesBetweenApprovals(ordered, changed);
    if (context && keepsLinks && !hadTwins && foldsAlike(context.options, options)) {
      if (context.options.precedingTimestampMs !== options.precedingTimestampMs) changed.from = 0;
      context = { ordered, options, links: context.links };
      const splice = foldChangedEntries(context, folded, changed, hasTwin);
      if (splice) return splice;
    }
    context = { ordered, options, links: collectEntryLinks(ordered, options) };
    return { from: 0, previousTo: folded.rows.length, rows: foldAllEntries(context) };
  }

  return {
    fold(entries, options) {
      const splice = refold(options.isTimestampOrdered ? orderByTimestamp(entries) : entries, options);
      const replaced = folded.rows.slice(splice.from, splice.previousTo);
      const rows = reuseRows(splice.rows, replaced);
      const { from, previousTo, to } = changedWindowOf(replaced, rows);
      if (from === previousTo && from === to) return result;

      const previousRows = folded.rows;
      folded = applySplice(folded, { ...splice, rows });
      const changed = {
        from: splice.from + from,
        previousTo: splice.from + previousTo,
        to: splice.from + to,
      };
      result = { rows: folded.rows, previousRows, changed };
      return result;
    },
  };
}

function changedWindowOf(before: readonly object[], after: readonly object[]): ChangedWindow {
  let [previousTo, to] = [before.length, after.length];
  const shorter = Math.min(previousTo, to);
  let from = before === after ? shorter : sharedHeadLength(before, after);
  while (from < shorter && before[from] === after[from]) from++;
  while (previousTo > from && to > from && before[previousTo - 1] === after[to - 1]) {
    previousTo--;
    to--;
  }
  return { from, previousTo, to };
}

function liesBetweenApprovals(entries: Entries, { from, to }: ChangedWindow): boolean {
  const leadsToApproval = (start: number, step: number) => {
    let index = start;
    while (entries[index] && isHiddenEntry(entries[index]!)) index += step;
    return entries[index] !== undefined && isApproval(entries[index]!);
  };
  return leadsToApproval(to, 1) && leadsToApproval(from - 1, -1);
}

function reuseRows(rows: readonly TranscriptRow[], replaced: readonly TranscriptRow[]): TranscriptRow[] {
  const byKey = new Map(replaced.map((row) => [rowKeyOf(row), row]));
  return rows.map((row) => {
    const old = byKey.get(rowKeyOf(row));
    // Seams are found by their entry's identity, so an equal copy of an entry doesn't do.
    const isSame = old && entriesOfRow(old)[0] === entriesOfRow(row)[0] && areJsonValuesEqual(old, row);
    return isSame ? old : row;
  });
}

function applySplice(previous: FoldedRows, { from, previousTo, rows }: RowSplice): FoldedRows {
  const spliced = previous.rows.slice(0, from).concat(rows, previous.rows.slice(previousTo));
  const dividerInSplice = rows.findIndex(({ kind }) => kind === 'unread-divider');
  if (dividerInSplice !== -1) return { rows: spliced, dividerIndex: from + dividerInSplice };
  const { dividerIndex } = previous;
  if (dividerIndex < from) return { rows: spliced, dividerIndex };
  const growth = spliced.length - previous.rows.length;
  return { rows: spliced, dividerIndex: dividerIndex < previousTo ? -1 : dividerIndex + growth };
}
