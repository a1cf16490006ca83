import { DAY_MS, MINUTE_MS } from '../../timing/durations.ts';
import { type CronFields, runsOn, runTimesOf } from './cron.ts';

/** Within 28 years each date falls on each weekday, in leap years and in others. */
const [FIRST_DAY_MS, LAST_DAY_MS] = [Date.UTC(2000, 0, 1), Date.UTC(2028, 0, 1)];

/** Whether no two runs come closer than this, on the clock. */
export function hasMinimumSpacing(fields: CronFields, spacingMs: number): boolean {
  const timesMs = runTimesOf(fields).map((minutes) => minutes * MINUTE_MS);
  if (timesMs.some((atMs, at) => atMs - (timesMs[at - 1] ?? -Infinity) < spacingMs)) return false;
  if (DAY_MS - Math.max(...timesMs) + Math.min(...timesMs) >= spacingMs) return true;
  let ranYesterday = false;
  for (let dayMs = FIRST_DAY_MS; dayMs <= LAST_DAY_MS; dayMs += DAY_MS) {
    const runs = runsOn(fields, new Date(dayMs));
    if (runs && ranYesterday) return false;
    ranYesterday = runs;
  }
  return true;
}
