import { expect, test } from 'vitest';
import type { WeatherRecord } from '../../../../card-formats/weather/weather.ts';
import { HOUR_MS } from '../../../../foundation/timing/durations.ts';
import { shownHoursOf, weatherCardFocus } from './shownForecast.ts';
import { weatherFormatsOf } from './weatherFormats.ts';

// Already the 2nd at the forecast's place.
const asOfMs = Date.parse('2027-03-01T20:30:00Z');
const conditions = { conditionCode: 'Clear', daylight: true, temperatureC: 20 };
const weather: WeatherRecord = {
  locationLabel: 'Apia',
  locationQuery: '',
  timeZone: 'Pacific/Apia',
  temperatureScale: 'celsius',
  focus: 'current',
  asOfMs,
  attributionUrl: 'https://a.test',
  current: { ...conditions, apparentC: 20, windKph: 0, humidity: 0 },
  days: ['2027-03-02', '2027-03-03'].map((date) => ({ date, conditionCode: 'Rain', lowC: 1, highC: 2 })),
  hours: Array.from({ length: 60 }, (_, index) => ({
    ...conditions,
    startMs: asOfMs + (index - 3.5) * HOUR_MS,
  })),
};

test.each([
  ['2027-03-02', 'current', '09'],
  ['2027-03-03', 'day', '00'],
  ['2030-01-01', 'current', '09'],
])('days and hours are those of the place: %s', (dayKey, kind, firstHour) => {
  const focus = weatherCardFocus(weather, dayKey);
  const hours = shownHoursOf(weather, focus);
  expect([focus.kind, weatherFormatsOf(weather, 'en-GB').hour(hours[0]!.startMs), hours.length]).toEqual([
    kind,
    firstHour,
    8,
  ]);
});

test('temperatures are converted, and none reads as minus zero', () => {
  expect(weatherFormatsOf(weather, 'en').temperature(-0.3)).toBe('0°');
  expect(weatherFormatsOf({ ...weather, temperatureScale: 'fahrenheit' }, 'en').temperature(20)).toBe('68°');
});
