import { realClock } from '../../../../foundation/clock.ts';
import type { MeasurementDefect } from '../../scroller/frame/types.ts';
import { geometryRowById } from '../../scroller/layout/rowGeometry.ts';
import type { SnapshotGeometry } from '../../scroller/layout/types.ts';
import { foldHeightRejections, type RejectionFold } from './heightRejections.ts';
import { type BridgeState, planBridgeInvalidations, sortRejections } from './rowInvalidations.ts';

/** Answers which rows are to be measured afresh, for the measurements that the engine has refused. */
export function createRejectionGuard() {
  let bridges: ReadonlyMap<string, BridgeState> = new Map();
  let fold: RejectionFold = new Map();
  let commitId = 0;

  return (defects: readonly MeasurementDefect[], geometry: SnapshotGeometry): string[] => {
    const { forBridges, forHeightFold } = sortRejections(defects, geometry);
    const planned = planBridgeInvalidations({
      stateByRowId: bridges,
      rejections: forBridges,
      liveRevisions: { get: (rowId) => geometryRowById(geometry, rowId)?.revision },
      nowMs: realClock.monotonicNow(),
    });
    bridges = planned.nextStateByRowId;

    const previous = fold;
    const liveRowKeys = { has: (rowId: string) => geometry.indexOf(rowId) !== undefined };
    fold = foldHeightRejections({ previous, rejections: forHeightFold, liveRowKeys, commitId: ++commitId });
    const accepted = forHeightFold
      .map(({ rowKey }) => rowKey)
      .filter((rowKey) => fold.get(rowKey)?.signature !== previous.get(rowKey)?.signature);
    return [...planned.invalidateRowIds, ...accepted];
  };
}
