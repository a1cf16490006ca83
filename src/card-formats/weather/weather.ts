import { isUnknownRecord } from '../../foundation/validate/records.ts';
import {
  type Checked,
  flag,
  listOf,
  matching,
  numberIn,
  oneOf,
  optional,
  passes,
  record,
  textUpTo,
} from '../checks/checks.ts';
import { epochMs, localDate, shortText, timeZone, webAddress } from '../checks/commonFields.ts';
import { dropNullFields } from '../checks/dropNullFields.ts';

const WEATHER_LIMITS = { days: 10, hours: 240 } as const;

/** Any code passes, so that a condition that this version has no picture for doesn't cost the forecast. */
const conditionCode = matching(/^[\w-]{1,40}$/);
const celsius = numberIn(-100, 100);
/** From 0 to 1. */
const fraction = numberIn(0, 1);

const day = record(
  { date: localDate, conditionCode, lowC: celsius, highC: celsius, precipitationChance: optional(fraction) },
  { highC: ({ lowC, highC }) => highC >= lowC },
);

const hour = record({
  startMs: epochMs,
  conditionCode,
  daylight: flag,
  temperatureC: celsius,
  precipitationChance: optional(fraction),
});

const weather = record({
  locationLabel: shortText,
  locationQuery: textUpTo(200),
  timeZone,
  temperatureScale: oneOf(['celsius', 'fahrenheit']),
  focus: oneOf(['current', 'day', 'week']),
  display: optional(oneOf(['compact', 'full'])),
  dateDay: optional(localDate),
  asOfMs: epochMs,
  attributionUrl: webAddress,
  current: record({
    conditionCode,
    daylight: flag,
    temperatureC: celsius,
    apparentC: celsius,
    windKph: numberIn(0, 600),
    humidity: fraction,
  }),
  days: listOf(day, 1, WEATHER_LIMITS.days),
  hours: listOf(hour, 0, WEATHER_LIMITS.hours),
});
export type WeatherRecord = Checked<typeof weather>;

const isWeatherRecord = (value: unknown): value is WeatherRecord => passes(weather, value);

export interface WeatherCard {
  kind: 'weather';
  weather: WeatherRecord;
}

/** Drops null fields, and takes missing hours as none. The same object when there is nothing to mend. */
function normalizeWeather(given: unknown): unknown {
  const { value } = dropNullFields(given);
  return isUnknownRecord(value) && value.hours === undefined ? { ...value, hours: [] } : value;
}

export function readWeatherCard(
  value: Record<string, unknown>,
): { card: WeatherCard; rewritten: boolean } | undefined {
  const normalized = normalizeWeather(value.weather);
  if (!isWeatherRecord(normalized)) return undefined;
  return { card: { kind: 'weather', weather: normalized }, rewritten: normalized !== value.weather };
}
