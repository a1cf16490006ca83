import { expect, test } from 'vitest';
import { calendarDayTimeline } from './dayTimeline.ts';

const at = (hours: number) => new Date(2027, 5, 10, 0, hours * 60).getTime();
const span = (subject: string, from: number, to: number, isAllDay = false) => ({
  subject,
  startMs: at(from),
  endMs: at(to),
  isAllDay,
});
const timelineOf = (from: number, to: number, ...dayEvents: ReturnType<typeof span>[]) =>
  calendarDayTimeline({ ...span('', from, to), guests: [], status: 'pending', dayEvents }, 'new');

test.each([
  [23.5, 20, 87.5, 12.5],
  [0.25, 0, 6.25, 25],
  [12, 11, 25, 25],
])('an hour from %s lies in a window from %s', (from, firstHour, topPercent, heightPercent) => {
  const { hours, blocks } = timelineOf(from, from + 1);
  expect(hours[0]?.getHours()).toBe(firstHour);
  expect(blocks).toMatchObject([{ topPercent, heightPercent, insetStartPercent: 0, insetEndPercent: 0 }]);
});

test('overlapping events share the width, and back-to-back ones a lane', () => {
  const { blocks } = timelineOf(
    12,
    13,
    span('before', 9, 11),
    span('first', 11.5, 12.5),
    span('third', 12.5, 13.5),
    span('alone', 14, 18),
  );
  expect(blocks.map((block) => [block.title, block.insetStartPercent, block.insetEndPercent])).toEqual([
    ['first', 0, 50],
    ['new', 50, 0],
    ['third', 0, 50],
    ['alone', 0, 0],
  ]);
});

test('yesterday’s all-day event ends at midnight', () => {
  const { allDay } = timelineOf(12, 13, span('yesterday', -24, 0, true), span('today', 0, 24, true));
  expect(allDay.map(({ title }) => title)).toEqual(['today']);
});
