const DATE_ONLY = /^\d{4}-\d\d-\d\d$/;
const DATE_TIME = /^\d{4}-\d\d-\d\dT\d\d:\d\d(:\d\d(\.\d+)?)?(Z|[+-]\d\d:?\d\d)?$/i;

/** A time as a Bot names it. For a plain date, `ms` is its local midnight. */
export interface NamedTime {
  ms: number;
  allDay: boolean;
}

export const localTimeZone = (): string => new Intl.DateTimeFormat().resolvedOptions().timeZone;

const pad = (value: number) => String(value).padStart(2, '0');

export function dayText(ms: number): string {
  const date = new Date(ms);
  return `${date.getFullYear()}-${pad(date.getMonth() + 1)}-${pad(date.getDate())}`;
}

export function instantText(ms: number): string {
  const date = new Date(ms);
  const minutesWest = date.getTimezoneOffset();
  const minutes = Math.abs(Math.trunc(minutesWest));
  const time = [date.getHours(), date.getMinutes(), date.getSeconds()].map(pad).join(':');
  return `${dayText(ms)}T${time}${minutesWest > 0 ? '-' : '+'}${pad(Math.floor(minutes / 60))}:${pad(minutes % 60)}`;
}

export const timeText = ({ ms, allDay }: NamedTime): string => (allDay ? dayText(ms) : instantText(ms));

/** Counts days by the calendar, since a day can have 23 or 25 hours. */
export function localMidnight(ms: number, daysLater = 0): number {
  const date = new Date(ms);
  return new Date(date.getFullYear(), date.getMonth(), date.getDate() + daysLater).getTime();
}

/** `Date` would take the 30th of February for a day in March. */
const hasRealDay = (text: string) => new Date(text.slice(0, 10)).toJSON()?.startsWith(text.slice(0, 10));

export function parseTime(text: string): NamedTime | undefined {
  const allDay = DATE_ONLY.test(text);
  if (!(allDay || DATE_TIME.test(text)) || !hasRealDay(text)) return undefined;
  const ms = Date.parse(allDay ? `${text}T00:00` : text);
  return Number.isNaN(ms) ? undefined : { ms, allDay };
}
