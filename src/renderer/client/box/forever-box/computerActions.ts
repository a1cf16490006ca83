import type { Clock } from '../../../../foundation/clock.ts';
import { type CellView, createCell } from '../../../../foundation/resources/cell.ts';
import type { ForeverBoxStore } from './foreverBoxStore.ts';

/** Where a Bot's pointer is on its screen. */
export interface PointerRecord {
  x: number;
  y: number;
  type: string;
  seq: number;
  /** Null until the pointer has moved once. */
  msSinceMove: number | null;
  clickSeq: number;
}

export function computerActionsFeed(
  { foreverBox, clock }: { foreverBox: Pick<ForeverBoxStore, 'subscribeComputerActions'>; clock: Clock },
  agentId: string,
): CellView<PointerRecord | null> {
  let movedAtMs: number | null = null;
  const onObserved = () =>
    foreverBox.subscribeComputerActions(({ agentId: actor, x, y, type }) => {
      if (actor !== agentId) return;
      const last = pointer.get();
      const nowMs = clock.monotonicNow();
      if (last && (last.x !== x || last.y !== y)) movedAtMs = nowMs;
      pointer.set({
        x,
        y,
        type,
        seq: (last?.seq ?? 0) + 1,
        msSinceMove: movedAtMs === null ? null : nowMs - movedAtMs,
        clickSeq: (last?.clickSeq ?? 0) + Number(type === 'click'),
      });
    });
  const pointer = createCell<PointerRecord | null>(null, { name: 'computer-pointer', onObserved });
  return pointer;
}
