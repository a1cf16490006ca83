import { expect, test } from 'vitest';
import { texts } from '../platform/messages/activeCatalog.ts';
import { describeMeetingStart, describeRecurringMeetingTime, type MeetingRepeat } from './meetingTimes.ts';

const atNineThirty = { interval: 1, time: '09:30', timezone: 'Europe/Berlin' };
const workingDays = ['fri', 'mon', 'tue', 'wed', 'thu'] as const;

test.for<[Pick<MeetingRepeat, 'frequency'> & Partial<MeetingRepeat>, string]>([
  [{ frequency: 'daily', interval: 3 }, 'Every 3 days'],
  [{ frequency: 'weekly', daysOfWeek: [...workingDays] }, 'Every weekday'],
  [{ frequency: 'weekly', interval: 2, daysOfWeek: ['thu', 'mon'] }, 'Every 2 weeks on Mon & Thu'],
  [{ frequency: 'monthly', monthDay: 15 }, 'Every month on day 15'],
  [{ frequency: 'monthly', weekdayOfMonth: { week: 'last', day: 'fri' } }, 'Every month on the last Friday'],
  [{ frequency: 'yearly', month: 2, monthDay: 29 }, 'Every year on Feb 29'],
])('the repeat %j reads "%s"', ([fields, words]) => {
  const repeat = { ...atNineThirty, ...fields };
  expect(describeRecurringMeetingTime(texts.get(), repeat, 'Europe/Berlin')).toBe(`${words} at 9:30 AM`);
});

test('a meeting in another time zone names that zone and keeps its local time', () => {
  expect(
    describeRecurringMeetingTime(texts.get(), { ...atNineThirty, frequency: 'daily' }, 'America/New_York'),
  ).toBe('Every day at 9:30 AM (Central European Time)');
});

test.for([
  ['2026-10-25T23:30:00Z', 'Tomorrow at 12:30 AM'],
  ['2026-10-25T22:30:00Z', 'Today at 11:30 PM'],
  ['2026-10-23T07:00:00Z', 'Fri, Oct 23 at 9:00 AM'],
])('on the day when clocks go back, %s is "%s"', ([at, words]) => {
  const viewer = { nowMs: Date.parse('2026-10-24T22:30:00Z'), timeZone: 'Europe/Berlin' };
  expect(describeMeetingStart(texts.get(), Date.parse(at!), viewer).replaceAll(' ', ' ')).toBe(words);
});
