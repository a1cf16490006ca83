import type { Clock } from '../../../foundation/clock.ts';
import { type CellView, createCell } from '../../../foundation/resources/cell.ts';
import { createTimerSlot } from '../../../foundation/timing/timerSlot.ts';

const USUALLY_BACK_MS = 2_500;

/** A line that has just broken, as after the computer's sleep, is mostly back before anybody needs to hear of it. */
export interface DropWatch {
  hasJustDropped: CellView<boolean>;
  reset(): void;
  dispose(): void;
}

export function createDropWatch(isLive: CellView<boolean>, clock: Clock): DropWatch {
  const hasJustDropped = createCell(false, { name: 'line-just-dropped' });
  const timer = createTimerSlot();
  const reset = () => {
    timer.clear();
    hasJustDropped.set(false);
  };
  let wasLive = isLive.get();
  const stop = isLive.subscribe(() => {
    const hasDropped = wasLive && !isLive.get();
    wasLive = isLive.get();
    if (!hasDropped) return;
    hasJustDropped.set(true);
    timer.arm(clock.schedule(USUALLY_BACK_MS, reset));
  });
  return {
    hasJustDropped,
    reset,
    dispose() {
      timer.dispose();
      stop();
    },
  };
}
