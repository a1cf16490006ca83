import type { WeatherRecord } from '../../../../card-formats/weather/weather.ts';
import { DAY_MS, HOUR_MS } from '../../../../foundation/timing/durations.ts';

export type WeatherDay = WeatherRecord['days'][number];
export type WeatherHour = WeatherRecord['hours'][number];

export type WeatherFocus =
  | { kind: 'day'; conditionCode: string; daylight: true; day: WeatherDay }
  | ({ kind: 'current'; day: WeatherDay | null } & WeatherRecord['current']);

const HOUR_CELLS = 8;

/** Returns the date at the forecast's place, in the format of the forecast's days. */
function dayKeyerOf(timeZone: string): (atMs: number) => string {
  const format = new Intl.DateTimeFormat('en', {
    year: 'numeric',
    month: '2-digit',
    day: '2-digit',
    timeZone,
  });
  return (atMs) => {
    const parts = format.formatToParts(atMs);
    return ['year', 'month', 'day'].map((type) => parts.find((part) => part.type === type)?.value).join('-');
  };
}

/** Without a time, the day on which the forecast was made: its current conditions are that day's. */
export const todayKeyOf = ({ timeZone, asOfMs }: WeatherRecord, atMs = asOfMs): string =>
  dayKeyerOf(timeZone)(atMs);

export const firstDayKeyOf = ({ focus, dateDay }: WeatherRecord): string | undefined =>
  focus === 'day' ? dateDay : undefined;

export function weatherCardFocus(weather: WeatherRecord, dayKey: string | undefined): WeatherFocus {
  const todayKey = todayKeyOf(weather);
  const dayOf = (key: string | undefined) => weather.days.find(({ date }) => date === key);
  const day = dayKey === todayKey ? undefined : dayOf(dayKey);
  if (day) return { kind: 'day', conditionCode: day.conditionCode, daylight: true, day };
  return { kind: 'current', ...weather.current, day: dayOf(todayKey) ?? null };
}

/** A few hours, evenly apart: of the picked day, or of the coming 24. */
export function shownHoursOf({ hours, asOfMs, timeZone }: WeatherRecord, focus: WeatherFocus): WeatherHour[] {
  const dayKeyOf = dayKeyerOf(timeZone);
  const within = hours
    .filter(({ startMs }) =>
      focus.kind === 'day'
        ? dayKeyOf(startMs) === focus.day.date
        : startMs > asOfMs - HOUR_MS && startMs <= asOfMs + DAY_MS - HOUR_MS,
    )
    .sort((a, b) => a.startMs - b.startMs);
  const step = Math.max(1, Math.round(within.length / HOUR_CELLS));
  return within.filter((_, index) => index % step === 0).slice(0, HOUR_CELLS);
}

export const showsHours = ({ display }: WeatherRecord): boolean => display !== 'compact';
export const showsDays = ({ display, days }: WeatherRecord): boolean =>
  display !== 'compact' && days.length > 1;
