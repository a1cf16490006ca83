import { expect, test } from 'vitest';
import { OrvoBotMeetingSettingsState as settings } from './meetingSettings.ts';
import { repeatSchedule } from './repeatSchedule.ts';

const repeat = (fields: object) => ({ interval: 1, time: '09:30', timezone: 'Europe/Berlin', ...fields });

test.for([
  [{ frequency: 'yearly', month: 2, monthDay: 29 }, undefined],
  [{ frequency: 'yearly', month: 2, monthDay: 30 }, 'February has no day 30.'],
  [{ frequency: 'weekly', daysOfWeek: ['mon', 'mon'] }, 'daysOfWeek lists a day more than once.'],
  [
    { frequency: 'monthly', monthDay: 1, weekdayOfMonth: { week: 'last', day: 'fri' } },
    'A monthly repeat needs exactly one of monthDay or weekdayOfMonth.',
  ],
  [{ frequency: 'daily', daysOfWeek: [] }, 'daysOfWeek applies only to a weekly repeat.'],
  [{ frequency: 'daily', timezone: 'Mars/Olympus' }, 'timezone must be a time zone.'],
] as const)('the problem of the repeat %j', ([fields, problem]) => {
  expect(repeatSchedule.problemOf(repeat(fields))).toBe(problem);
});

test('a repeat that is received may have an empty list of days', () => {
  expect(repeatSchedule.parse(repeat({ frequency: 'daily', daysOfWeek: [] }))).toEqual(
    repeat({ frequency: 'daily' }),
  );
});

test('a meeting setting is refused only if it really changes, and only during the call', () => {
  const change = { interactive: true, shouldCameraOn: true };
  expect(settings.refusedInCall('LIVE', {}, change)).toEqual({ name: 'interactive', value: true });
  expect(settings.refusedInCall('LIVE', { interactive: true }, change)).toBeUndefined();
  expect(settings.refusedInCall('ENDED', {}, change)).toBeUndefined();
  const [on, off] = [{ shouldCameraOn: true }, { shouldCameraOn: false }];
  expect(settings.refusedInCall('LIVE', {}, off)).toBeUndefined();
  expect(settings.refusedInCall('LIVE', off, on)).toEqual({ name: 'shouldCameraOn', value: true });
});
