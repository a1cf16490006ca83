import { geometryRowById } from '../../scroller/layout/rowGeometry.ts';
import { measuredPartOf } from '../../scroller/layout/rowParts.ts';
import type { SnapshotGeometry, VirtualRowModel } from '../../scroller/layout/types.ts';
import { clampScrollTop, isWithinPixel } from '../../scroller/layout/viewport.ts';

/** Whether the mounted rows stand where they will stay. */
export function isFirstLayoutSettled(layout: {
  geometry: SnapshotGeometry;
  rows: readonly VirtualRowModel[];
  readScrollTopPx(): number;
  readPaintedRowHeightPx(rowId: string): number | undefined;
}): boolean {
  const { geometry } = layout;
  const { scrollTopPx, viewportHeightPx } = geometry.viewport;
  if (viewportHeightPx <= 0) return false;
  let hasMeasuredRow = false;
  for (const model of layout.rows) {
    const row = geometryRowById(geometry, model.rowId);
    if (model.presentation === 'placeholder' || row?.revision !== model.revision) return false;
    const part = measuredPartOf(row);
    if (!part) continue;
    hasMeasuredRow = true;
    // A growing row is never at rest, and to wait for it would cover every chat whose Bot is writing.
    if (part.policy.kind === 'monotonic-streaming') continue;
    const paintedPx = layout.readPaintedRowHeightPx(row.rowId);
    if (paintedPx === undefined || !isWithinPixel(paintedPx, row.heightPx)) return false;
  }
  const plannedPx = clampScrollTop(scrollTopPx, geometry.totalSizePx, viewportHeightPx);
  return hasMeasuredRow && isWithinPixel(layout.readScrollTopPx(), plannedPx);
}
