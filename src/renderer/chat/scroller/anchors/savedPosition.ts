/*
 * Turns the reader's place into something that can be stored, and a stored place back into a
 * starting viewport. Saving prefers a row that is likely to exist next time and keeps its distance
 * from the view's top. Restoring lays out the given models by their part heights, looks for the
 * row by identity and scrolls so that the distance is the same again. If the row is not among the
 * models, the view starts at the bottom and the anchor is handed back as pending.
 */
import { createPositionIndex } from '../layout/positionIndex.ts';
import { createRowGeometry } from '../layout/rowGeometry.ts';
import { partsHeightPx } from '../layout/rowParts.ts';
import type {
  GeometryRow,
  ScrollerConfig,
  SnapshotGeometry,
  Viewport,
  ViewportMode,
  VirtualRowModel,
} from '../layout/types.ts';
import { clampScrollTop, distanceFromBottomOf, isPinned } from '../layout/viewport.ts';
import {
  captureTopAnchor,
  findAnchorRowIndex,
  identitiesOf,
  type RowExtent,
  type ScrollAnchor,
} from './anchors.ts';

export type SavedScrollPosition = { kind: 'bottom' } | { kind: 'anchor'; anchor: ScrollAnchor };

/** Where the host keeps a conversation's position between two showings. */
export interface RestoreSlot {
  get(): SavedScrollPosition | undefined;
  /** Called when scrolling ends, on hiding and on unmount, once the reader has moved. */
  set(position: SavedScrollPosition): void;
}

const AT_BOTTOM_PX = 2;

export function captureSavedPosition(
  geometry: SnapshotGeometry,
  hasReaderMoved: boolean,
): SavedScrollPosition | undefined {
  const { rows, viewport } = geometry;
  // Undefined means that there is nothing to save, not that the position is the bottom. A hidden
  // scroller has no height and would otherwise report a meaningless place.
  if (rows.length === 0 || viewport.viewportHeightPx <= 0 || !hasReaderMoved) return undefined;
  if (isPinned(geometry) || distanceFromBottomOf(geometry) <= AT_BOTTOM_PX) return { kind: 'bottom' };
  const extentAt = (index: number): RowExtent => {
    const start = geometry.offsetAt(index);
    return { index, start, end: start + geometry.heightAt(index) };
  };
  // The leading inset would be found again above whichever rows are loaded next time.
  const firstIndex = Math.max(
    0,
    rows.findIndex(({ identity }) => identity.anchorable !== false),
  );
  // Moves the probe down past leading rows that can't be anchored. If none can, `findIndex` gives
  // -1, which the clamp to 0 turns into the first row.
  const topPx = Math.max(viewport.scrollTopPx, geometry.offsetAt(firstIndex));
  const topIndex = geometry.indexAtOffset(topPx + 1);
  // An unread line or a time may be gone by then, and would be sought through all of the history.
  const lastingIndex = rows.findIndex(
    ({ identity }, index) => index >= topIndex && identity.bubbleIds.length > 0,
  );
  // The probe moves to the start of the first row with bubbles at or after the top one. When there
  // is none, -1 fails the comparison and the top row serves after all.
  const fromPx = lastingIndex > topIndex ? geometry.offsetAt(lastingIndex) : topPx;
  const anchor = captureTopAnchor({ length: rows.length, at: extentAt }, identitiesOf(rows), fromPx);
  // The capture measured from the probe, so the distance is worked out again from the real scroll
  // top. With an 80 px inset above and a scroll top of 30, the probe is 80 and the row at 80 would
  // get 0; it must be saved as 80 - 30 = 50.
  return (
    anchor && {
      kind: 'anchor',
      anchor: { ...anchor, viewportOffsetPx: anchor.edgeOffset - viewport.scrollTopPx },
    }
  );
}

function viewportFromSavedPosition(
  saved: SavedScrollPosition,
  rows: readonly Pick<GeometryRow, 'rowId' | 'identity' | 'heightPx' | 'gapAfterPx'>[],
  viewportHeightPx: number,
): { viewport: Viewport; targetRowId?: string } {
  // A default gap of 0 is enough because the caller has already filled in `gapAfterPx` for each
  // row.
  const geometry = createRowGeometry(rows, 0, createPositionIndex([]));
  const viewportAt = (px: number, mode: ViewportMode): Viewport => ({
    mode,
    scrollTopPx: clampScrollTop(px, geometry.totalSizePx, viewportHeightPx),
    viewportHeightPx,
  });
  if (saved.kind === 'bottom') return { viewport: viewportAt(Infinity, { kind: 'pinned-bottom' }) };

  const { edgeOffset, viewportOffsetPx } = saved.anchor;
  const index = findAnchorRowIndex(saved.anchor, identitiesOf(rows)) ?? -1;
  const rowId = rows[index]?.rowId;
  if (rowId === undefined)
    return { viewport: viewportAt(edgeOffset - viewportOffsetPx, { kind: 'free', lastUserDirection: 0 }) };
  const mode: ViewportMode = { kind: 'anchored', rowId, edgeOffsetPx: viewportOffsetPx };
  // The row's new top less the saved distance is the scroll top: a row now at 900 that was saved
  // with 50 gives 850, before clamping.
  return { viewport: viewportAt(geometry.offsetAt(index) - viewportOffsetPx, mode), targetRowId: rowId };
}

export function initialViewportFromRestoreSlot(
  restoreSlot: Pick<RestoreSlot, 'get'> | undefined,
  models: readonly VirtualRowModel[],
  config: ScrollerConfig,
  initial: Viewport,
): { viewport: Viewport; pendingAnchor?: ScrollAnchor } {
  const saved = restoreSlot?.get();
  if (!saved) return { viewport: initial };
  const rows = models.map(({ rowId, identity, parts, gapAfterPx = config.gapPx }) => ({
    rowId,
    identity,
    heightPx: partsHeightPx(parts),
    gapAfterPx,
  }));
  const { viewport, targetRowId } = viewportFromSavedPosition(saved, rows, initial.viewportHeightPx);
  // A saved anchor without a matching row falls through to the bottom, and `pendingAnchor` lets
  // the caller look for it again when other rows are loaded.
  if (saved.kind === 'bottom' || targetRowId !== undefined) return { viewport };
  return {
    viewport: viewportFromSavedPosition({ kind: 'bottom' }, rows, initial.viewportHeightPx).viewport,
    pendingAnchor: saved.anchor,
  };
}
