import { calendarUnits, later, type UnitName } from './calendarUnits.ts';

export type Interval = readonly [unit: UnitName, count: number];

const stepsOf = (unit: UnitName, ...counts: number[]) => counts.map((count): Interval => [unit, count]);
const INTERVALS = [
  ...stepsOf('millisecond', 1, 10, 100),
  ...stepsOf('second', 1, 5, 15, 30),
  ...stepsOf('minute', 1, 5, 15, 30),
  ...stepsOf('hour', 1, 3, 6, 12),
  ...stepsOf('day', 1, 2, 7, 14),
  ...stepsOf('month', 1, 2, 3, 6),
  ...stepsOf('year', 1, 2, 5, 10, 50),
];
const USUAL_TICKS = 8;
const MOST_TICKS = 100;

export const DEFAULT_FORMATS: Record<UnitName, string> = {
  millisecond: '%S.%L',
  second: '%M:%S',
  minute: '%H:%M',
  hour: '%H:%M',
  day: '%b %e',
  month: '%b %Y',
  year: '%Y',
};

/** The author's interval, unless it would give more ticks than can be told apart. */
export function chooseInterval(spanMs: number, wished: Interval | undefined): Interval {
  const ticksWith = ([unit, count]: Interval) => spanMs / (calendarUnits[unit].ms * count);
  if (wished && ticksWith(wished) <= MOST_TICKS) return wished;
  return (
    INTERVALS.find((interval) => ticksWith(interval) <= USUAL_TICKS) ?? [
      'year',
      Math.ceil(ticksWith(['year', USUAL_TICKS])),
    ]
  );
}

export function ticksBetween(start: Date, end: Date, [name, count]: Interval, firstWeekday: number): Date[] {
  const unit = calendarUnits[name];
  let tick = new Date(start);
  unit.floor(tick);
  if (name === 'day' && count % 7 === 0) tick = later(tick, 'day', (firstWeekday + 7 - tick.getDay()) % 7);
  else if (unit.field && unit.cycle % count === 0) tick = later(tick, name, -(unit.field(tick) % count));
  const ticks: Date[] = [];
  for (; tick <= end; tick = later(tick, name, count)) if (tick >= start) ticks.push(tick);
  return ticks;
}
