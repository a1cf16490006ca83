import { createPositionIndex, derivePositionIndex, findSplice } from './positionIndex.ts';
import { validateParts } from './rowParts.ts';
import type { ModelState, PositionIndex, ScrollerConfig, Splice, VirtualRowModel } from './types.ts';

export interface ReconciledRows {
  splice: Splice;
  models: readonly VirtualRowModel[];
  positions: PositionIndex;
  structureChanged: boolean;
  modelChanged: boolean;
}

export const emptyModelState = (config: ScrollerConfig): ModelState => ({
  config,
  sourceRows: [],
  models: [],
  modelsById: new Map(),
  positions: createPositionIndex([]),
  isGenerating: false,
  geometryMayLag: false,
});

/** A view over the index: a map of its own would have to be copied with every update. */
export const modelsByIdOf = ({ models, positions }: ReconciledRows): ModelState['modelsById'] => ({
  get(rowId) {
    const index = positions.indexOf(rowId);
    return index === undefined ? undefined : models[index];
  },
});

/** The old object for a row at its old revision, so that later stages can compare by identity. */
function reconcileRow(old: VirtualRowModel | undefined, row: VirtualRowModel): VirtualRowModel {
  const { rowId, revision } = row;
  if (old?.revision === revision) {
    if (old.kind !== row.kind)
      throw new RangeError(`row "${rowId}" changed kind without advancing revision ${revision}`);
    if (old.gapAfterPx !== row.gapAfterPx)
      throw new RangeError(`row "${rowId}" changed gapAfterPx without advancing revision ${revision}`);
    return old;
  }
  validateParts(rowId, row.parts);
  if (old && revision < old.revision)
    throw new RangeError(`row "${rowId}" revision moved backward from ${old.revision} to ${revision}`);
  return row;
}

export function reconcileRowModels(
  state: ModelState,
  sourceRows: readonly VirtualRowModel[],
): ReconciledRows {
  const splice = findSplice(state.sourceRows, sourceRows);
  const { at, removedCount, insertedCount } = splice;
  const seen = new Set<string>();
  const inserted = sourceRows.slice(at, at + insertedCount).map((row) => {
    const oldIndex = state.positions.indexOf(row.rowId);
    const isHeldElsewhere = oldIndex !== undefined && (oldIndex < at || oldIndex >= at + removedCount);
    if (isHeldElsewhere || seen.has(row.rowId))
      throw new RangeError(`duplicate virtual rowId "${row.rowId}"`);
    seen.add(row.rowId);
    return reconcileRow(oldIndex === undefined ? undefined : state.models[oldIndex], row);
  });

  const differs = (test: (old: VirtualRowModel, row: VirtualRowModel) => boolean) =>
    removedCount !== insertedCount || inserted.some((row, step) => test(state.models[at + step]!, row));
  const modelChanged = differs((old, row) => old !== row);
  const structureChanged = differs((old, row) => old.rowId !== row.rowId || old.kind !== row.kind);

  let { models } = state;
  if (modelChanged) {
    const isSourceTheModels =
      models === state.sourceRows && inserted.every((row, step) => row === sourceRows[at + step]);
    models = isSourceTheModels
      ? sourceRows
      : models.slice(0, at).concat(inserted, models.slice(at + removedCount));
  }
  const positions = derivePositionIndex(state.positions, splice, state.models, models);
  return { splice, models, positions, structureChanged, modelChanged };
}
