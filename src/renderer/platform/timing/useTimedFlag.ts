import { useCallback, useEffect, useState } from 'react';
import { type Clock, realClock } from '../../../foundation/clock.ts';
import { createDelayPolicy } from '../../../foundation/timing/delay.ts';
import { createTimerSlot } from '../../../foundation/timing/timerSlot.ts';

/** A flag that clears itself. Setting it again starts the time anew. */
export function useTimedFlag(
  durationMs: number,
  clock: Clock = realClock,
): [isSet: boolean, set: (isSet: boolean) => void] {
  const [isSet, setIsSet] = useState(false);
  const [timer] = useState(createTimerSlot);
  useEffect(() => timer.clear, [timer]);

  const set = useCallback(
    (next: boolean) => {
      setIsSet(next);
      timer.clear();
      if (!next) return;
      timer.arm(
        createDelayPolicy({ name: 'timed-flag', delayMs: durationMs, clock }).arm(() => {
          timer.fired();
          setIsSet(false);
        }),
      );
    },
    [timer, clock, durationMs],
  );
  return [isSet, set];
}
