/*
 * Rounds the clock down to local midnight and memoizes on that number, so renders within one day
 * share one Date object.
 */
import { useMemo } from 'react';
import { useNowMs } from '../../platform/timing/useNowMs.ts';

/** The same date until midnight. */
export function useToday(): Date {
  const midnightMs = new Date(useNowMs()).setHours(0, 0, 0, 0);
  return useMemo(() => new Date(midnightMs), [midnightMs]);
}
