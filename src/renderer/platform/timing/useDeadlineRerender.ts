import { useEffect, useMemo, useReducer } from 'react';
import { type Clock, realClock } from '../../../foundation/clock.ts';
import { atMoment } from '../../../foundation/timing/atMoment.ts';
import { onClockLeadChanged } from './serviceClock.ts';

/** Whether the deadline lies ahead. The component renders once more when it passes. */
export function useDeadlineRerender(deadlineMs: number | null, clock: Clock): boolean {
  const [renders, rerender] = useReducer((count: number) => count + 1, 0);
  useEffect(() => onClockLeadChanged(rerender), []);
  const isAhead = deadlineMs !== null && clock.now() < deadlineMs;
  useEffect(() => {
    if (isAhead) return atMoment(clock, deadlineMs, rerender).dispose;
  }, [deadlineMs, clock, isAhead, renders]);
  return isAhead;
}

/**
 * The same, for a moment of `clock.monotonicNow`. For what began in this window: a clock that is set back meanwhile
 * would let it last for as much longer, or begin again.
 */
export function useSteadyDeadline(untilMs: number | null, clock: Clock = realClock): boolean {
  const steadyClock = useMemo(() => ({ ...clock, now: clock.monotonicNow }), [clock]);
  return useDeadlineRerender(untilMs, steadyClock);
}
