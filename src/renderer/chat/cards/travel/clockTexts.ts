import { DAY_MS } from '../../../../foundation/timing/durations.ts';
import { dateText } from '../../../platform/messages/dateTexts.ts';

export interface TimedFlight {
  departsAtMs: number;
  arrivesAtMs: number;
  from: { code: string; timeZone: string };
  to: { code: string; timeZone: string };
}

function dayNumberOf(atMs: number, timeZone: string): number {
  const parts = new Intl.DateTimeFormat('en', { timeZone }).formatToParts(atMs);
  const part = (type: string) => Number(parts.find((each) => each.type === type)?.value);
  return Date.UTC(part('year'), part('month') - 1, part('day')) / DAY_MS;
}

/** With "+1" for the next day on the arrival's calendar; across the date line it can be "-1". */
export function arrivalTimeText({ departsAtMs, arrivesAtMs, from, to }: TimedFlight, locale: string): string {
  const time = dateText(arrivesAtMs, 'time', locale, to.timeZone);
  const days = dayNumberOf(arrivesAtMs, to.timeZone) - dayNumberOf(departsAtMs, from.timeZone);
  return days === 0 ? time : `${time} ${days.toLocaleString(locale, { signDisplay: 'always' })}`;
}
