import type { TRANSCRIPT_ROW_KINDS } from '../../../../contracts/host/telemetry/closedLists.ts';
import { ENTRY_KINDS } from '../../../../contracts/host/telemetry/reports/transcripts.ts';
import { isOneOf } from '../../../../foundation/validate/records.ts';
import { bubbleIdOf } from '../../rows/entryTraits.ts';
import type { FoldResult } from '../../rows/rowModel.ts';
import { entriesOfRow, rowKeyOf, type TranscriptRow } from '../../rows/transcriptRow.ts';
import type { SnapshotGeometry } from '../../scroller/layout/types.ts';
import { isPinned } from '../../scroller/layout/viewport.ts';
import type { RowChangeReason } from './rowChanges.ts';

type RowLabel = (typeof TRANSCRIPT_ROW_KINDS)[number];

/** Rows went or came in the middle of the list, where a reader expects none to. */
export interface RowChurnReport {
  reason: RowChangeReason;
  removedRows: number;
  insertedRows: number;
  removedKind?: RowLabel;
  insertedKind?: RowLabel;
  removedKindCount: number;
  insertedKindCount: number;
  rowsBefore: number;
  rowsAfter: number;
  viewport: 'in_view' | 'off_screen' | 'unknown';
  scrollMode: 'pinned' | 'scrolled_up' | 'unknown';
}

function labelOf(row: TranscriptRow): RowLabel {
  if (row.kind !== 'entry') return row.kind === 'text-run' ? 'entry:send-message' : row.kind;
  return `entry:${isOneOf(ENTRY_KINDS, row.entry.kind) ? row.entry.kind : 'other'}`;
}

const coverageOf = (row: TranscriptRow) => entriesOfRow(row).map(bubbleIdOf);

/** A timestamp belongs to the row below it. */
function subjectsOf(rows: readonly TranscriptRow[], index: number): string[] {
  const row = rows[index]?.kind === 'timestamp' ? rows[index + 1] : rows[index];
  return row ? coverageOf(row) : [];
}

/** `geometry` is the layout of the previous rows. */
export function rowChurnReport(
  { previousRows, rows, changed }: FoldResult,
  reason: RowChangeReason,
  geometry: SnapshotGeometry | null,
): RowChurnReport | null {
  if (previousRows.length === 0) return null;
  const [before, after] = [
    previousRows.slice(changed.from, changed.previousTo),
    rows.slice(changed.from, changed.to),
  ];
  const [idsBefore, idsAfter] = [new Set(before.map(rowKeyOf)), new Set(after.map(rowKeyOf))];
  const [coveredBefore, coveredAfter] = [
    new Set(before.flatMap(coverageOf)),
    new Set(after.flatMap(coverageOf)),
  ];

  const hasMoved = (covered: string[]) =>
    reason === 'live' && covered.length > 0 && covered.every((id) => coveredAfter.has(id));
  const removed = before.filter(
    (row, index) => !idsAfter.has(rowKeyOf(row)) && !hasMoved(subjectsOf(before, index)),
  );

  const isAnchor = (row: TranscriptRow, index: number) =>
    row.kind !== 'unread-divider' &&
    (index < changed.from || index >= changed.to || idsBefore.has(rowKeyOf(row)));
  const firstAnchor = rows.findIndex(isAnchor);
  const inserted: { row: TranscriptRow; anchor: TranscriptRow }[] = [];
  // There is one divider at most, so the next anchor is one of two rows.
  let anchor = rows.slice(changed.to, changed.to + 2).find(({ kind }) => kind !== 'unread-divider');
  for (let index = changed.to - 1; index >= changed.from && index > firstAnchor; index--) {
    const row = rows[index]!;
    const wasShown =
      idsBefore.has(rowKeyOf(row)) ||
      (reason === 'live' && subjectsOf(rows, index).some((id) => coveredBefore.has(id)));
    if (isAnchor(row, index)) anchor = row;
    else if (anchor && !wasShown) inserted.push({ row, anchor });
  }
  if (removed.length === 0 && inserted.length === 0) return null;

  const removedKinds = [...new Set(removed.map(labelOf))];
  const insertedKinds = [...new Set(inserted.map(({ row }) => labelOf(row)))];
  return {
    reason,
    removedRows: removed.length,
    insertedRows: inserted.length,
    removedKind: removedKinds[0],
    insertedKind: insertedKinds[0],
    removedKindCount: removedKinds.length,
    insertedKindCount: insertedKinds.length,
    rowsBefore: previousRows.length,
    rowsAfter: rows.length,
    viewport: visibilityOf(
      removed,
      inserted.map((insertion) => insertion.anchor),
      geometry,
    ),
    scrollMode: !geometry ? 'unknown' : isPinned(geometry) ? 'pinned' : 'scrolled_up',
  };
}

function visibilityOf(
  removed: readonly TranscriptRow[],
  anchors: readonly TranscriptRow[],
  geometry: SnapshotGeometry | null,
): RowChurnReport['viewport'] {
  if (!geometry || geometry.viewport.viewportHeightPx <= 0) return 'unknown';
  const { scrollTopPx, viewportHeightPx } = geometry.viewport;
  const isSeen = (row: TranscriptRow, isRemoved: boolean) => {
    const index = geometry.indexOf(rowKeyOf(row));
    if (index === undefined) return undefined;
    const [topPx, heightPx] = [geometry.offsetAt(index), isRemoved ? geometry.heightAt(index) : 0];
    return (
      (heightPx > 0 || !isRemoved) && topPx + heightPx > scrollTopPx && topPx < scrollTopPx + viewportHeightPx
    );
  };
  const seen = [...removed.map((row) => isSeen(row, true)), ...anchors.map((row) => isSeen(row, false))];
  return seen.includes(true) ? 'in_view' : seen.includes(undefined) ? 'unknown' : 'off_screen';
}
