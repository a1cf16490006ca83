import { isTimeZone } from '../../validate/timeZone.ts';

/** Null when the system names none. */
export function detectTimeZone(): string | null {
  const { timeZone } = new Intl.DateTimeFormat().resolvedOptions();
  return timeZone && isTimeZone(timeZone) ? timeZone : null;
}
