/*
 * Produces the model and snapshot that the scroller starts from, without touching the page. The
 * rows are reconciled against an empty model, given heights and offsets, and then windowed around
 * the starting viewport. An anchor that could not be matched is returned beside them for a later
 * attempt.
 */
import type { ScrollAnchor } from '../anchors/anchors.ts';
import { initialViewportFromRestoreSlot } from '../anchors/savedPosition.ts';
import { emptyModelState, modelsByIdOf, reconcileRowModels } from '../layout/reconcileRows.ts';
import { computeRenderWindow } from '../layout/renderWindow.ts';
import { createRowGeometry } from '../layout/rowGeometry.ts';
import { geometryRowOf, hasSiblingRemainder } from '../layout/rowParts.ts';
import { resolveSiblingRemainders } from '../layout/siblingRemainders.ts';
import type { ModelState, Snapshot } from '../layout/types.ts';
import type { ScrollerOptions } from '../options.ts';

/** The layout from estimates alone, before there is an element: at the saved position, or else at the end. */
export function planFirstFrame(options: ScrollerOptions): {
  model: ModelState;
  snapshot: Snapshot;
  pendingAnchor: ScrollAnchor | undefined;
} {
  const { config, epoch, isGenerating = false } = options;
  const empty = emptyModelState(config);
  // Going through the normal reconciliation with an empty model makes every row count as new.
  const reconciled = reconcileRowModels(empty, options.rows);
  const { models, positions } = reconciled;
  const model = {
    ...empty,
    sourceRows: options.rows,
    models,
    modelsById: modelsByIdOf(reconciled),
    positions,
    isGenerating,
  };

  const hasSiblingRemainders = models.some(hasSiblingRemainder);
  const declared = models.map((row) => geometryRowOf(row, epoch.id));
  // Remainders must be resolved before the offsets are computed, as they change the heights that
  // the offsets add up.
  const rows = hasSiblingRemainders ? resolveSiblingRemainders(declared) : declared;
  const rowGeometry = createRowGeometry(rows, config.gapPx, positions);
  // The height is still unknown and stands at 0, so the end of the list is simply the total size:
  // 3000 px of rows give a scroll top of 3000. This viewport is used as it is when nothing was
  // saved.
  const { viewport, pendingAnchor } = initialViewportFromRestoreSlot(options.restoreSlot, models, config, {
    mode: { kind: 'pinned-bottom' },
    scrollTopPx: rowGeometry.totalSizePx,
    viewportHeightPx: 0,
  });
  const geometry = { ...rowGeometry, rows, epoch, viewport, hasSiblingRemainders };
  return { model, snapshot: computeRenderWindow(options.window, geometry, model), pendingAnchor };
}
