import type { ReconciledRows } from '../layout/reconcileRows.ts';
import { geometryRowById } from '../layout/rowGeometry.ts';
import { geometryRowOf } from '../layout/rowParts.ts';
import type {
  Direction,
  GeometryRow,
  LayoutEpoch,
  ModelState,
  SnapshotGeometry,
  VirtualRowModel,
} from '../layout/types.ts';
import {
  carryCommittedHeights,
  mergePartsAcrossEpochs,
  withCarriedHeight,
} from '../measuring/contentRevision.ts';
import type {
  ArrivalTarget,
  ContentRevision,
  FrameProposal,
  RevisionCause,
  RowsReplaced,
  ScrollIntent,
} from './types.ts';

export const scrollIntent = (target: ArrivalTarget): ScrollIntent => ({
  kind: 'scroll-intent',
  cause: 'user-navigation',
  target,
});

export const freeAt = (scrollTopPx: number, lastUserDirection: Direction): ArrivalTarget => ({
  kind: 'offset',
  scrollTopPx,
  arrivalMode: { kind: 'free', lastUserDirection },
});

interface ModelChange {
  geometry: SnapshotGeometry;
  state: ModelState;
  update: { epoch: LayoutEpoch; revisionCause: RevisionCause };
  reconciled: ReconciledRows;
  epochChanged: boolean;
  viewportTopPx: number;
}

/** A row that survives inside a splice keeps its measurement, or a prepend during a reply would lose them all. */
function layOutRow(model: VirtualRowModel, geometry: SnapshotGeometry, epochId: string): GeometryRow {
  const base = geometryRowById(geometry, model.rowId);
  if (!base) return geometryRowOf(model, epochId);
  if (base.revision !== model.revision) return geometryRowOf(withCarriedHeight(model, base), epochId);
  if (base.epochId === epochId) return base;
  return geometryRowOf(model, epochId, mergePartsAcrossEpochs(base.parts, model.parts));
}

function replaceRows(change: ModelChange, isWhole: boolean): RowsReplaced {
  const { geometry, update, reconciled } = change;
  const { at, removedCount, insertedCount } = reconciled.splice;
  const layOut = (model: VirtualRowModel) => layOutRow(model, geometry, update.epoch.id);
  const rows = isWhole
    ? reconciled.models.map(layOut)
    : geometry.rows
        .slice(0, at)
        .concat(
          reconciled.models.slice(at, at + insertedCount).map(layOut),
          geometry.rows.slice(at + removedCount),
        );
  const isAbove = at < geometry.rowCount && geometry.offsetAt(at) <= change.viewportTopPx;
  return {
    kind: 'rows-replaced',
    cause: { revisionCause: update.revisionCause, position: isAbove ? 'above-viewport' : 'from-viewport-on' },
    epochId: update.epoch.id,
    rows,
    changedFrom: isWhole ? 0 : at,
  };
}

function reviseRows(change: ModelChange, isWhole: boolean): readonly ContentRevision[] {
  const { geometry, update, reconciled, epochChanged } = change;
  const { models, splice } = reconciled;
  const [from, to] = isWhole ? [0, models.length] : [splice.at, splice.at + splice.insertedCount];
  const revisions: ContentRevision[] = [];
  for (let index = from; index < to; index++) {
    const { rowId, revision, parts, presentation, gapAfterPx, identity } = models[index]!;
    if (!epochChanged && revision === geometry.rows[index]?.revision) continue;
    revisions.push({
      kind: 'content-revision',
      rowId,
      revision,
      epochId: update.epoch.id,
      cause: update.revisionCause,
      parts,
      presentation,
      gapAfterPx,
      identity,
    });
  }
  return reconciled.modelChanged ? carryCommittedHeights(revisions, geometry) : revisions;
}

export function planFrameProposals(change: ModelChange): readonly FrameProposal[] {
  const { geometry, state, epochChanged } = change;
  const isWhole = epochChanged || state.geometryMayLag || geometry.rowCount !== state.models.length;
  const first: FrameProposal[] = epochChanged ? [{ kind: 'epoch-change', next: change.update.epoch }] : [];
  return first.concat(
    change.reconciled.structureChanged ? replaceRows(change, isWhole) : reviseRows(change, isWhole),
  );
}
