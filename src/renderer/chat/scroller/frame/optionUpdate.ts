import { findAnchorRowIndex, identitiesOf, type ScrollAnchor } from '../anchors/anchors.ts';
import { modelsByIdOf, reconcileRowModels } from '../layout/reconcileRows.ts';
import type { ModelState, SnapshotGeometry } from '../layout/types.ts';
import type { ScrollerOptions } from '../options.ts';
import { planFrameProposals, scrollIntent } from './frameProposals.ts';
import type { FrameProposal, ScrollIntent } from './types.ts';

export interface OptionCommit {
  kind: 'commit';
  next: ModelState;
  proposals: readonly FrameProposal[];
  structureChanged: boolean;
  epochChanged: boolean;
}

/** Changes nothing, so options that break an invariant leave the engine as it was. */
export function prepareOptionUpdate(
  state: ModelState,
  geometry: SnapshotGeometry,
  options: ScrollerOptions,
  haveSettingsChanged: boolean,
): OptionCommit | { kind: 'unchanged' } {
  const { config, isGenerating = false } = options;
  const reconciled = reconcileRowModels(state, options.rows);
  const epochChanged = options.epoch.id !== geometry.epoch.id;
  const hasChanged =
    reconciled.modelChanged ||
    epochChanged ||
    haveSettingsChanged ||
    state.geometryMayLag ||
    isGenerating !== state.isGenerating;
  if (!hasChanged) return { kind: 'unchanged' };

  const { models, positions, structureChanged } = reconciled;
  const viewportTopPx = geometry.viewport.scrollTopPx;
  return {
    kind: 'commit',
    next: {
      config,
      sourceRows: options.rows,
      models,
      modelsById: modelsByIdOf(reconciled),
      positions,
      isGenerating,
      geometryMayLag: false,
    },
    proposals: planFrameProposals({
      geometry,
      state,
      update: options,
      reconciled,
      epochChanged,
      viewportTopPx,
    }),
    structureChanged,
    epochChanged,
  };
}

/** The way back to a saved position, once its row has been loaded. */
export function intentForPendingAnchor(
  anchor: ScrollAnchor,
  { models }: ModelState,
): ScrollIntent | undefined {
  const row = models[findAnchorRowIndex(anchor, identitiesOf(models)) ?? -1];
  return row && scrollIntent({ kind: 'row', rowId: row.rowId, edgeOffsetPx: anchor.viewportOffsetPx });
}
