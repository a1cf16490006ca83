import { DAY_MS, HOUR_MS } from '../../foundation/timing/durations.ts';
import type { Scene, Shown } from './showcase.ts';

const WEEK = [
  ['PartlyCloudy', 11, 18, 0.1],
  ['Clear', 10, 20, 0],
  ['Cloudy', 12, 17, 0.2],
  ['Rain', 11, 14, 0.9],
  ['Thunderstorms', 12, 16, 0.7],
  ['Windy', 9, 15, 0.2],
  ['Clear', 8, 19, 0],
] as const;

/** A week in a place whose clock is UTC. The variants are `tomorrow`, `compact` and `fahrenheit`. */
export function weatherShowcase({ nowMs, variant }: Scene): Shown<'weather'> {
  const midnightMs = Math.floor(nowMs / DAY_MS) * DAY_MS;
  const days = WEEK.map(([conditionCode, lowC, highC, precipitationChance], index) => ({
    date: new Date(midnightMs + index * DAY_MS).toISOString().slice(0, 10),
    conditionCode,
    lowC,
    highC,
    precipitationChance,
  }));
  const hours = days.flatMap(({ date, conditionCode, lowC, highC }) =>
    Array.from({ length: 24 }, (_, hour) => ({
      startMs: Date.parse(date) + hour * HOUR_MS,
      conditionCode: hour < 8 && conditionCode !== 'Clear' ? 'PartlyCloudy' : conditionCode,
      daylight: hour >= 7 && hour < 20,
      // Warmest at three in the afternoon.
      temperatureC: lowC + ((highC - lowC) * (1 + Math.cos(((hour - 15) * Math.PI) / 12))) / 2,
    })),
  );
  const { conditionCode, daylight, temperatureC } = hours[Math.floor((nowMs - midnightMs) / HOUR_MS)]!;
  return {
    lead: 'Tomorrow is the day for the coast path; rain comes later in the week.',
    line: `Tenby: partly cloudy, ${Math.round(temperatureC)} °C`,
    card: {
      kind: 'weather',
      weather: {
        locationLabel: 'Tenby, Wales',
        locationQuery: 'Tenby',
        timeZone: 'UTC',
        temperatureScale: variant === 'fahrenheit' ? 'fahrenheit' : 'celsius',
        ...(variant === 'tomorrow' ? { focus: 'day', dateDay: days[1]!.date } : { focus: 'current' }),
        display: variant === 'compact' ? 'compact' : 'full',
        asOfMs: nowMs,
        attributionUrl: 'https://tides.example.test/tenby',
        current: {
          conditionCode,
          daylight,
          temperatureC,
          apparentC: temperatureC - 2,
          windKph: 19,
          humidity: 0.68,
        },
        days,
        hours,
      },
    },
  };
}
