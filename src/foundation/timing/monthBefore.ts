/** The same day and time a month earlier, in UTC, or the last day of a month that has no such day. */
export function monthBefore(timeMs: number): number {
  const time = new Date(timeMs);
  const [year, month] = [time.getUTCFullYear(), time.getUTCMonth()];
  const lastDay = new Date(Date.UTC(year, month, 0)).getUTCDate();
  return time.setUTCFullYear(year, month - 1, Math.min(time.getUTCDate(), lastDay));
}
