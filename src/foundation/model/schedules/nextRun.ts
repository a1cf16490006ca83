import { DAY_MS, MINUTE_MS } from '../../timing/durations.ts';
import { runsOn, runTimesOf } from './cron.ts';
import { type Schedule, UNIT_SECONDS } from './schedule.ts';

/** The 29th of February comes back to its weekday within forty years. */
const SEARCHED_DAYS = 40 * 366;

/** How far the zone's clocks are ahead of UTC at a moment. */
export function zoneOffsets(timeZone: string): (atMs: number) => number {
  const format = new Intl.DateTimeFormat('en-US', { timeZone, timeZoneName: 'longOffset' });
  return (atMs) => {
    const [, sign, hours = '0', minutes = '0'] = /GMT([+-])(\d\d):(\d\d)/.exec(format.format(atMs)) ?? [];
    return (sign === '-' ? -1 : 1) * (Number(hours) * 60 + Number(minutes)) * MINUTE_MS;
  };
}

/**
 * The first run after a moment. A schedule that names no zone runs in the user's. A time that the clocks skip runs
 * that much later; one that they repeat runs once, unless the schedule runs in every hour.
 */
export function nextRunAfter(schedule: Schedule, afterMs: number, userZone: string): number | null {
  if (schedule.kind === 'wrong') return null;
  if (schedule.kind === 'interval') {
    const everyMs = schedule.amount * UNIT_SECONDS[schedule.unit] * 1000;
    const phaseMs = schedule.phaseSeconds * 1000;
    return (Math.floor((afterMs - phaseMs) / everyMs) + 1) * everyMs + phaseMs;
  }
  const { fields } = schedule;
  const offsetAt = zoneOffsets(fields.timeZone ?? userZone);
  const times = runTimesOf(fields);
  const today = Math.floor((afterMs + offsetAt(afterMs)) / DAY_MS);
  for (let day = today - 1; day < today + SEARCHED_DAYS; day++) {
    const midnight = day * DAY_MS;
    if (!runsOn(fields, new Date(midnight))) continue;
    const [before, after] = [offsetAt(midnight - DAY_MS), offsetAt(midnight + 2 * DAY_MS)];
    const momentsOf = (minutes: number) => {
      const wall = midnight + minutes * MINUTE_MS;
      if (before === after || offsetAt(wall - after) !== after) return [wall - before];
      if (offsetAt(wall - before) !== before) return [wall - after];
      return fields.hour.size === 24 ? [wall - before, wall - after] : [wall - before];
    };
    const coming = times.flatMap(momentsOf).filter((atMs) => atMs > afterMs);
    if (coming.length > 0) return Math.min(...coming);
  }
  return null;
}
