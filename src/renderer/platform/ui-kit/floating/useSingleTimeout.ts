import { useEffect, useState } from 'react';
import { createDelayPolicy } from '../../../../foundation/timing/delay.ts';
import { createTimerSlot } from '../../../../foundation/timing/timerSlot.ts';

export interface SingleTimeout {
  /** Replaces the call that is still pending. */
  schedule(run: () => void, delayMs: number): void;
  cancel(): void;
}

/** One pending call at most, and none once the component has gone. */
export function useSingleTimeout(): SingleTimeout {
  const [timeout] = useState(createTimeout);
  useEffect(() => timeout.use(), [timeout]);
  return timeout;
}

function createTimeout() {
  const timer = createTimerSlot();
  let isInUse = false;
  return {
    use() {
      isInUse = true;
      return () => {
        isInUse = false;
        timer.clear();
      };
    },
    schedule(run: () => void, delayMs: number) {
      if (!isInUse) return;
      const fire = () => {
        timer.fired();
        run();
      };
      timer.arm(createDelayPolicy({ name: 'single-timeout', delayMs }).arm(fire));
    },
    cancel: timer.clear,
  };
}
