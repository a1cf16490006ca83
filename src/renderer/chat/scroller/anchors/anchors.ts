/*
 * Records which row the reader is looking at and finds it, or a substitute, once the list has
 * changed. A scroll position becomes a ScrollAnchor through a binary search over row extents, and
 * the anchor is later matched against new rows by its identity keys. When two layouts are at hand,
 * the search starts from a rowId instead, falls back to those keys, and may settle on another row
 * that both layouts hold. Within a single layout, the choice depends on the viewport mode and the
 * direction of travel. Nothing here keeps state between calls.
 */
import type {
  Direction,
  GeometryRow,
  PositionIndex,
  RowIdentity,
  SnapshotGeometry,
  Viewport,
} from '../layout/types.ts';

export interface ScrollAnchor extends Omit<RowIdentity, 'anchorable'> {
  /** `read` moves the view as far as the row moved; `preserve-once` puts the row back where it stood. */
  mode: 'read' | 'preserve-once' | 'bottom';
  edge: 'top';
  rowIndex: number;
  /**
   * The first of `bubbleIds` at capture, undefined for a row without bubbles. It is the last key
   * tried when the row is sought again.
   */
  bubbleId?: string;
  /** The row's top in the content. */
  edgeOffset: number;
  /** The row's top less the scroll top. */
  viewportOffsetPx: number;
}

export interface RowExtent {
  index: number;
  start: number;
  end: number;
}

/** An array, or a view that makes only the items asked for. */
export type Sequence<Item> = Pick<readonly Item[], 'length' | 'at'>;

export const identitiesOf = (rows: readonly { identity: RowIdentity }[]): Sequence<RowIdentity> => ({
  length: rows.length,
  // Plain indexing makes -1 give undefined, where an array's own `at` would give the last row.
  at: (index) => rows[index]?.identity,
});

/**
 * Only an explicit false excludes a row. A missing row passes too, so callers still have to guard
 * the lookup of its id.
 */
const isAnchorable = (row: GeometryRow | undefined): boolean => row?.identity.anchorable !== false;

function readAnchorOf(
  identity: RowIdentity,
  rowIndex: number,
  topPx: number,
  scrollTopPx: number,
): ScrollAnchor {
  const { stableIdentity, collapseStableKey, rowKey, bubbleIds } = identity;
  return {
    mode: 'read',
    edge: 'top',
    rowIndex,
    stableIdentity,
    collapseStableKey,
    rowKey,
    bubbleIds,
    bubbleId: bubbleIds[0],
    edgeOffset: topPx,
    viewportOffsetPx: topPx - scrollTopPx,
  };
}

/**
 * Finds the first row that ends more than 1 px below the scroll top, which needs ends that ascend
 * with the index. With rows ending at 100, 250 and 400 and a scroll top of 99.5, the limit is
 * 100.5: row 1 passes, row 0 does not, so row 1 is taken although half a pixel of row 0 still
 * shows. The result is undefined for an empty list or when every row ends above the limit.
 */
export function captureTopAnchor(
  extents: Sequence<RowExtent>,
  identities: Sequence<RowIdentity>,
  scrollTopPx: number,
): ScrollAnchor | undefined {
  let first: RowExtent | undefined;
  let [low, high] = [0, extents.length - 1];
  while (low <= high) {
    const middle = (low + high) >> 1;
    const extent = extents.at(middle);
    if (!extent) return undefined;
    // A hit is kept as the best so far while the search goes on to its left, so the last hit kept
    // is the earliest row that qualifies.
    if (extent.end > scrollTopPx + 1) [first, high] = [extent, middle - 1];
    else low = middle + 1;
  }
  const identity = first && identities.at(first.index);
  return first && identity && readAnchorOf(identity, first.index, first.start, scrollTopPx);
}

/**
 * Tries the keys from strongest to weakest, each over the whole list, before the next one gets a
 * turn. A lower row that matches by `stableIdentity` therefore beats an upper one that merely
 * shares a bubble. An anchor that matches nothing costs four full passes.
 */
export function findAnchorRowIndex(
  anchor: ScrollAnchor,
  identities: Sequence<RowIdentity>,
  isRowIndexUsable: (index: number) => boolean = () => true,
): number | undefined {
  const testsByRank: ((identity: RowIdentity) => boolean)[] = [
    (identity) => identity.stableIdentity === anchor.stableIdentity,
    (identity) => identity.collapseStableKey === anchor.collapseStableKey,
    (identity) => identity.rowKey === anchor.rowKey,
    (identity) => anchor.bubbleId !== undefined && identity.bubbleIds.includes(anchor.bubbleId),
  ];
  const passes = (index: number, test: (identity: RowIdentity) => boolean) => {
    const identity = identities.at(index);
    return identity !== undefined && test(identity) && isRowIndexUsable(index);
  };
  // The old index is tested with all four keys first. In an unchanged list this ends the search at
  // once, and it also means that a weak match in the old place wins over a strong match elsewhere.
  if (testsByRank.some((test) => passes(anchor.rowIndex, test))) return anchor.rowIndex;
  for (const test of testsByRank)
    for (let index = 0; index < identities.length; index++) if (passes(index, test)) return index;
  return undefined;
}

export interface NextRows {
  rows: readonly GeometryRow[];
  positions: Pick<PositionIndex, 'indexOf'>;
}

export function locateAnchorRow(
  previous: SnapshotGeometry,
  next: NextRows,
  rowId: string,
): number | undefined {
  const index = next.positions.indexOf(rowId);
  if (index !== undefined) return index;
  const oldIndex = previous.indexOf(rowId) ?? -1;
  const old = previous.rows[oldIndex];
  // The identity search reads no pixel values, so zeros will do for the offsets. An id that the
  // previous layout lacks leads to index -1, no old row and an undefined result.
  return old && findAnchorRowIndex(readAnchorOf(old.identity, oldIndex, 0, 0), identitiesOf(next.rows));
}

/** The row that takes over when the anchored one is gone; that one's own id when none can. */
export function chooseSurvivingAnchorRow(
  previous: SnapshotGeometry,
  next: NextRows,
  viewport: Viewport,
  rowId: string,
  options: { anchorFallsToSurvivingRowInView: boolean },
): string {
  const oldIndex = previous.indexOf(rowId);
  if (oldIndex === undefined || locateAnchorRow(previous, next, rowId) !== undefined) return rowId;
  // The search runs over the old layout, either from the row at the scroll top or from the one
  // just after the lost row, and ends at the first row that starts at or below the bottom of the
  // view.
  const from = options.anchorFallsToSurvivingRowInView
    ? previous.indexAtOffset(viewport.scrollTopPx)
    : oldIndex + 1;
  const bottomPx = viewport.scrollTopPx + viewport.viewportHeightPx;
  for (let index = from; index < previous.rowCount && previous.offsetAt(index) < bottomPx; index++) {
    const row = previous.rows[index]!;
    // A substitute must keep its exact rowId; the looser identity keys are not tried here.
    if (isAnchorable(row) && next.positions.indexOf(row.rowId) !== undefined) return row.rowId;
  }
  return rowId;
}

/** Anchors at the edge that the reader comes from: those rows are measured, the arriving ones are not. */
export function chooseViewportAnchorRow(
  geometry: SnapshotGeometry,
  viewport: Viewport,
  direction: Direction,
  { dropsScrolledPast = false } = {},
): string | undefined {
  const { rows } = geometry;
  const { mode, scrollTopPx: topPx } = viewport;
  const bottomPx = topPx + viewport.viewportHeightPx;
  const endsAbove = (index: number) => geometry.offsetAt(index) + geometry.heightAt(index) <= topPx + 1;

  // The direction counts only while a row is anchored. In other modes the heading is 0 and the
  // choice is made at the top edge.
  let heading = mode.kind === 'anchored' ? direction : 0;
  const anchoredIndex = mode.kind === 'anchored' ? geometry.indexOf(mode.rowId) : undefined;
  if (anchoredIndex !== undefined) {
    const rowTopPx = geometry.offsetAt(anchoredIndex);
    const startsInView = rowTopPx >= topPx - 1 && rowTopPx <= bottomPx - 1;
    // With `dropsScrolledPast`, an anchor that has gone out above the view is given up and a new
    // one is sought from the top edge. Otherwise an anchorable row is kept while it starts within
    // the view, or wherever it is when there is no direction.
    if (dropsScrolledPast && endsAbove(anchoredIndex)) heading = 1;
    else if (isAnchorable(rows[anchoredIndex]) && (direction === 0 || startsInView))
      return rows[anchoredIndex]?.rowId;
  }
  if (rows.length === 0) return undefined;

  if (heading < 0) {
    let index = geometry.indexAtOffset(bottomPx - 1);
    // Stops at row 0 even if that row is not anchorable, so a list with rows still gets an answer.
    while (index > 0 && !isAnchorable(rows[index])) index--;
    return rows[index]?.rowId;
  }
  const last = rows.length - 1;
  let index = geometry.indexAtOffset(topPx + 1);
  while (index < last && endsAbove(index)) index++;
  const isCutOff = geometry.offsetAt(index) < topPx - 1;
  // When heading down, a row cut by the top edge gives way to the next one if that starts in view.
  // With the view at 100 to 500 and rows starting at 40 and 160, the second row is chosen.
  if (heading > 0 && isCutOff && index < last && geometry.offsetAt(index + 1) < bottomPx - 1) index++;
  while (index < last && !isAnchorable(rows[index])) index++;
  return rows[index]?.rowId;
}
