import { type Handle, realClock } from '../../../../foundation/clock.ts';
import { createTimerSlot } from '../../../../foundation/timing/timerSlot.ts';
import type { MeasurementDefect } from '../../scroller/frame/types.ts';
import { geometryRowById } from '../../scroller/layout/rowGeometry.ts';
import { measuredPartOf } from '../../scroller/layout/rowParts.ts';
import type { SnapshotGeometry } from '../../scroller/layout/types.ts';

export interface StaleRejection {
  rowId: string;
  revision: number;
}

export interface HeightRejection {
  rowKey: string;
  rejectedPx: number;
  committedPx: number | undefined;
}

/** Each refused measurement goes to one guard only, or the two would revise the row against each other. */
export function sortRejections(defects: readonly MeasurementDefect[], geometry: SnapshotGeometry) {
  const forBridges: StaleRejection[] = [];
  const forHeightFold: HeightRejection[] = [];
  for (const defect of defects) {
    const row = geometryRowById(geometry, defect.rowId);
    if (!row) continue;
    if (defect.kind === 'stale-measurement-rejected')
      forBridges.push({ rowId: row.rowId, revision: row.revision });
    if (defect.kind === 'oscillation-terminated')
      forHeightFold.push({
        rowKey: row.rowId,
        rejectedPx: defect.rejectedPx,
        committedPx: measuredPartOf(row)?.committedPx,
      });
  }
  return { forBridges, forHeightFold };
}

/** A bridge is a new revision that a row gets only so that it is measured afresh. */
export interface BridgeState {
  mintedFromRevision: number;
  consecutiveBridges: number;
  mintedAtMs: number;
}

const BRIDGE_RUN_GAP_MS = 1000;
const MAX_CONSECUTIVE_BRIDGES = 8;

export function planBridgeInvalidations(facts: {
  stateByRowId: ReadonlyMap<string, BridgeState>;
  rejections: readonly StaleRejection[];
  liveRevisions: { get(rowId: string): number | undefined };
  nowMs: number;
  capExemptRowIds?: ReadonlySet<string>;
}): { invalidateRowIds: string[]; nextStateByRowId: ReadonlyMap<string, BridgeState> } {
  const { nowMs } = facts;
  const nextStateByRowId = new Map(facts.stateByRowId);
  const invalidateRowIds: string[] = [];
  for (const { rowId, revision } of facts.rejections) {
    const state = nextStateByRowId.get(rowId);
    if (facts.liveRevisions.get(rowId) !== revision || (state && state.mintedFromRevision >= revision))
      continue;
    const continuesRun =
      state && revision === state.mintedFromRevision + 1 && nowMs - state.mintedAtMs <= BRIDGE_RUN_GAP_MS;
    const consecutiveBridges = continuesRun ? state.consecutiveBridges + 1 : 1;
    if (consecutiveBridges > MAX_CONSECUTIVE_BRIDGES && !facts.capExemptRowIds?.has(rowId)) continue;
    nextStateByRowId.set(rowId, { mintedFromRevision: revision, consecutiveBridges, mintedAtMs: nowMs });
    invalidateRowIds.push(rowId);
  }
  return { invalidateRowIds, nextStateByRowId };
}

export interface SettleBurstTracker {
  notifyGesture(rowId: string): void;
  hasOpenBurst(rowId: string): boolean;
  dispose(): void;
}

/** Mints a revision for each gesture on a row, and one more when the row has been left alone. */
export function createSettleBurstTracker(deps: {
  schedule(run: () => void, delayMs: number): Handle;
  mint(rowId: string, phase: 'gesture' | 'settled'): void;
  settleDelayMs?: number;
  now?: () => number;
}): SettleBurstTracker {
  const { settleDelayMs = 350, now = realClock.now } = deps;
  const deadlineByRowId = new Map<string, number>();
  const timer = createTimerSlot();
  let isDisposed = false;

  function aimTimer() {
    timer.clear();
    if (deadlineByRowId.size === 0) return;
    timer.arm(deps.schedule(settleDue, Math.max(0, Math.min(...deadlineByRowId.values()) - now())));
  }
  function settleDue() {
    timer.fired();
    const nowMs = now();
    const due = [...deadlineByRowId].filter(([, deadline]) => deadline <= nowMs).map(([rowId]) => rowId);
    for (const rowId of due) deadlineByRowId.delete(rowId);
    aimTimer();
    for (const rowId of due) deps.mint(rowId, 'settled');
  }
  return {
    notifyGesture(rowId) {
      if (isDisposed) return;
      deadlineByRowId.set(rowId, now() + settleDelayMs);
      aimTimer();
      deps.mint(rowId, 'gesture');
    },
    hasOpenBurst: (rowId) => deadlineByRowId.has(rowId),
    dispose() {
      isDisposed = true;
      timer.dispose();
      deadlineByRowId.clear();
    },
  };
}
