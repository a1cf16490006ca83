import { useEffect, useReducer } from 'react';
import { type Clock, type Handle, realClock } from '../../../foundation/clock.ts';
import { onClockLeadChanged } from './serviceClock.ts';

/** Whether the deadline lies ahead. The component renders once more when it passes. */
export function useDeadlineRerender(deadlineMs: number | null, clock: Clock = realClock): boolean {
  const [renders, rerender] = useReducer((count: number) => count + 1, 0);
  useEffect(() => onClockLeadChanged(rerender), []);
  const isAhead = deadlineMs !== null && clock.now() < deadlineMs;
  useEffect(() => {
    if (!isAhead) return;
    let pending: Handle;
    // A timer may fire early.
    const check = () => (clock.now() < deadlineMs ? wait() : rerender());
    const wait = () => {
      pending = clock.schedule(Math.max(0, deadlineMs - clock.now()), check);
    };
    wait();
    return () => pending.dispose();
  }, [deadlineMs, clock, isAhead, renders]);
  return isAhead;
}
