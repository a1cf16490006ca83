import { expect, test } from 'vitest';
import { nextRunAfter } from '../../../foundation/model/schedules/nextRun.ts';
import { readSchedule } from '../../../foundation/model/schedules/schedule.ts';
import { hasMinimumSpacing } from '../../../foundation/model/schedules/spacing.ts';
import { texts } from '../../platform/messages/activeCatalog.ts';
import { describeRoutineTrigger } from '../triggers/describeRoutineTrigger.ts';
import { describeSchedule } from './describeSchedule.ts';

test.each([
  [' ', 'Cron …'],
  ['0 * * * *', 'Every hour'],
  ['0 9 * * 1-5', 'On weekdays at 9:00 AM'],
  ['0 9,13 * * 6,7', 'Weekends at 9:00 AM and 1:00 PM'],
  ['0 9 22 * *', 'Monthly on the 22nd at 9:00 AM'],
  ['0 9 8-14 * 1', 'On the second Monday of every month at 9:00 AM'],
  ['0 9 25 12 *', 'Every December 25 at 9:00 AM'],
  ['30 9-17 * * 1-4', 'Every hour, Mon–Thu, 9:30 AM – 5:30 PM'],
  ['*/15 * 1,15 * *', 'Every 15 minutes on the 1st and 15th of every month'],
  ['*/25 * * * *', 'Every hour at :00, :25, and :50'],
  ['0 9 * * 0,2,4,6', 'Cron 0 9 * * 0,2,4,6'],
  ['CRON_TZ=America/New_York 0 9 * * *', 'Every day at 9:00 AM (Eastern Time)'],
  ['every 1 hour offset 15 minutes', 'Every hour at :45'],
  ['@weekly', 'Every Sunday at 12:00 AM'],
  ['0 9 * *', 'Invalid schedule: it has 4 fields instead of five'],
  ['-5 9 * * *', 'Invalid schedule: “-5” doesn’t fit the minute (0 to 59)'],
  ['0 9, * * *', 'Invalid schedule: “9,” doesn’t fit the hour (0 to 23)'],
  ['0 9 30 2 *', 'Invalid schedule: that date never comes'],
  ['CRON_TZ=Mars 0 9 * * *', 'Invalid schedule: “Mars” isn’t a time zone'],
])('%s reads “%s”', (schedule, words) => {
  const described = describeSchedule(texts.get(), schedule, { referenceMs: 0, timeZone: 'Asia/Kolkata' });
  expect(described.replace(/\s/g, ' ')).toBe(words);
});

test.each([
  ['0 9 24 12 *', 'Once, on December 24 at 9:00 AM'],
  ['0 9 * * 1', 'Every Monday at 9:00 AM, the first time only'],
])('%s, run once, reads “%s”', (schedule, words) => {
  const viewer = { referenceMs: 0, timeZone: 'UTC' };
  expect(describeSchedule(texts.get(), schedule, viewer, { isOnce: true }).replace(/\s/g, ' ')).toBe(words);
});

test.each([
  ['keeps its hour when summer time begins', '0 9 * * *', '2026-03-07T15:00Z', '2026-03-08T13:00Z'],
  ['runs late in the hour that is skipped', '30 2 * * *', '2026-03-08T00:00Z', '2026-03-08T07:30Z'],
  ['runs once in the hour that is repeated', '30 1 * * *', '2026-11-01T05:30Z', '2026-11-02T06:30Z'],
  [
    'of every hour goes on through the repeated one',
    '*/30 * * * *',
    '2026-11-01T05:30Z',
    '2026-11-01T06:00Z',
  ],
  ['follows its own zone', 'CRON_TZ=Asia/Tokyo 0 9 * * 1', '2026-03-07T15:00Z', '2026-03-09T00:00Z'],
  ['waits for a leap year', '0 0 29 2 *', '2026-03-01T00:00Z', '2028-02-29T05:00Z'],
])('a schedule %s', (_, schedule, after, next) => {
  expect(nextRunAfter(readSchedule(schedule), Date.parse(after), 'America/New_York')).toBe(Date.parse(next));
});

test.each([
  ['*/20 * * * *', 20, true],
  ['*/20 * * * *', 30, false],
  ['10,50 0,23 * * *', 30, false],
  ['10,50 0,23 * * 1', 30, true],
  ['10,50 0,23 1,29 2,3 *', 30, false],
])('%s keeps %i minutes between runs: %s', (written, minutes, isKept) => {
  const schedule = readSchedule(written);
  expect(schedule.kind === 'cron' && hasMinimumSpacing(schedule.fields, minutes * 60_000)).toBe(isKept);
});

const slack = (match: object) => ({ type: 'slack', channel: '*', match });
test.each([
  [{ type: 'cron', schedule: '0 9 * * 1' }, 'Every Monday around 9:00 AM'],
  [{ type: 'cron', schedule: '0,5 9 * * *' }, 'Every day at 9:00 AM and 9:05 AM'],
  [{ type: 'cron', schedule: '0 9 25 12 *', once: true }, 'Once, on December 25 around 9:00 AM'],
  [slack({ kind: 'reaction', bySelf: true, emoji: [] }), 'When you react anywhere on Slack'],
  [slack({ kind: 'reaction', emoji: ['eyes', 'tea'] }), 'On :eyes: or :tea: anywhere on Slack'],
  [
    { type: 'github', repo: 'a/b', events: ['ci-failed'], ciBranch: 'main', userAllowlist: ['@ada', 'bo'] },
    'When CI fails on main in a/b (by @ada or @bo)',
  ],
  [{ type: 'microsoftTeams', messageContains: '' }, 'On a Microsoft Teams message'],
  [{ type: 'group', listeners: [{ type: 'webhook' }, { type: 'newer' }] }, 'as it came'],
])('a server trigger is described in words, %#', (trigger, words) => {
  const viewer = { referenceMs: 0, timeZone: 'UTC', approximate: true };
  const described = describeRoutineTrigger(
    texts.get(),
    { trigger, triggerDescription: 'as it came' },
    viewer,
  );
  expect(described.replace(/\s/g, ' ')).toBe(words);
});
