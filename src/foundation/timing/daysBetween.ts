import { DAY_MS } from './durations.ts';

/** By the user's calendar: 0 while it is still the same day. */
export function daysBetween(fromMs: number, toMs: number): number {
  const midnight = (atMs: number) => new Date(atMs).setHours(0, 0, 0, 0);
  return Math.max(0, Math.round((midnight(toMs) - midnight(fromMs)) / DAY_MS));
}
