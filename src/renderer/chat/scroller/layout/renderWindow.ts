import type {
  ModelState,
  RenderWindow,
  Snapshot,
  SnapshotGeometry,
  WindowRequest,
  WindowRow,
} from './types.ts';
import { isPinned } from './viewport.ts';

export interface StickyRequest {
  stickyIndexes: readonly number[];
  extentAt(index: number): { startPx: number; sizePx: number } | undefined;
  scrollTopPx: number;
  epsilonPx: number;
  isPinnedToBottom: boolean;
  allowBottomPinnedStickySlack: boolean;
}

function findActiveStickyIndex(request: StickyRequest): number | undefined {
  const { stickyIndexes, epsilonPx } = request;
  const mayReach = request.isPinnedToBottom && request.allowBottomPinnedStickySlack;
  return stickyIndexes.findLast((index) => {
    const extent = request.extentAt(index);
    if (!extent) return false;
    const slackPx =
      mayReach && index === stickyIndexes.at(-1) ? Math.max(epsilonPx, extent.sizePx) : epsilonPx;
    return extent.startPx <= request.scrollTopPx + slackPx;
  });
}

const ascending = (one: number, other: number) => one - other;

const indexesOf = (geometry: SnapshotGeometry, rowIds: readonly string[] = []): number[] =>
  rowIds.flatMap((rowId) => geometry.indexOf(rowId) ?? []);

/** The viewport, widened by the overscan in pixels or in rows, whichever reaches further. */
function bandOf(geometry: SnapshotGeometry, { overscanPx, overscanRows }: WindowRequest) {
  if (geometry.rowCount === 0) return { firstIndex: 0, lastIndex: -1 };
  const topPx = geometry.viewport.scrollTopPx;
  const bottomPx = topPx + geometry.viewport.viewportHeightPx;
  const at = geometry.indexAtOffset;
  return {
    firstIndex: Math.max(0, Math.min(at(topPx - overscanPx), at(topPx) - overscanRows)),
    lastIndex: Math.min(
      geometry.rowCount - 1,
      Math.max(at(bottomPx + overscanPx), at(bottomPx) + overscanRows),
    ),
  };
}

export function computeRenderWindow(
  request: WindowRequest,
  geometry: SnapshotGeometry,
  { modelsById, config }: Pick<ModelState, 'modelsById' | 'config'>,
): Snapshot {
  const { totalSizePx } = geometry;
  const { firstIndex, lastIndex } = bandOf(geometry, request);
  const stickyIndexes = indexesOf(geometry, request.sticky?.rowIds).sort(ascending);
  const stuckIndex = findActiveStickyIndex({
    stickyIndexes,
    extentAt: (index) => ({ startPx: geometry.offsetAt(index), sizePx: geometry.heightAt(index) }),
    scrollTopPx: geometry.viewport.scrollTopPx,
    epsilonPx: request.sticky?.epsilonPx ?? 0,
    isPinnedToBottom: isPinned(geometry),
    allowBottomPinnedStickySlack: config.allowBottomPinnedStickySlack,
  });

  const indexes = new Set(indexesOf(geometry, request.forcedRowIds));
  if (stuckIndex !== undefined) indexes.add(stuckIndex);
  for (let index = firstIndex; index <= lastIndex; index++) indexes.add(index);

  const rows = [...indexes].sort(ascending).map((index): WindowRow => {
    const row = geometry.rows[index];
    if (!row) throw new RangeError(`missing geometry row at index ${index}`);
    const model = modelsById.get(row.rowId);
    if (!model) throw new RangeError(`missing virtual row model for "${row.rowId}"`);
    const placed = {
      rowId: row.rowId,
      index,
      topPx: geometry.offsetAt(index),
      heightPx: row.heightPx,
      model,
    };
    if (!stickyIndexes.includes(index)) return placed;
    // A sticky row travels as far as the next one.
    const nextIndex = stickyIndexes.find((other) => other > index);
    const endPx = nextIndex === undefined ? totalSizePx : geometry.offsetAt(nextIndex);
    return { ...placed, stickyBoundaryHeightPx: endPx - placed.topPx };
  });
  const stuck = rows.find((row) => row.index === stuckIndex);
  const stickyOverlay = stuck && { rowId: stuck.rowId, index: stuck.index };
  return { geometry, window: { rows, firstIndex, lastIndex, totalSizePx, stickyOverlay }, rows, totalSizePx };
}

function everyPair(one: RenderWindow, other: RenderWindow, test: (a: WindowRow, b: WindowRow) => boolean) {
  return one.rows.length === other.rows.length && one.rows.every((row, step) => test(row, other.rows[step]!));
}

export const renderWindowsEqual = (one: RenderWindow, other: RenderWindow): boolean =>
  one.firstIndex === other.firstIndex &&
  one.lastIndex === other.lastIndex &&
  one.totalSizePx === other.totalSizePx &&
  one.stickyOverlay?.rowId === other.stickyOverlay?.rowId &&
  one.stickyOverlay?.index === other.stickyOverlay?.index &&
  everyPair(
    one,
    other,
    (a, b) =>
      a.rowId === b.rowId &&
      a.index === b.index &&
      a.topPx === b.topPx &&
      a.heightPx === b.heightPx &&
      a.stickyBoundaryHeightPx === b.stickyBoundaryHeightPx,
  );

/** Whether both mount the same content, wherever it stands. */
export const showSameModels = (one: RenderWindow, other: RenderWindow): boolean =>
  one.stickyOverlay?.rowId === other.stickyOverlay?.rowId &&
  everyPair(one, other, (a, b) => a.model === b.model);
