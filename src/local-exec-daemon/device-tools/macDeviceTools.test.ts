import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { createDeviceToolsClient } from '../../foundation/mac-helper/deviceClients.ts';
import {
  type CompanionScript,
  startScriptedCompanion,
} from '../../foundation/mac-helper/testing/scriptedCompanion.ts';
import { runMacDeviceTool } from './runMacDeviceTool.ts';
import { TitleMatch } from './titleMatch.ts';
import { TOOL } from './toolIds.ts';

beforeEach(() => void vi.stubEnv('TZ', 'America/New_York'));
afterEach(() => void vi.unstubAllEnvs());

const containers = [
  { id: 'h', title: 'Family', allowsModifications: true },
  { id: 'r', title: 'Holidays', allowsModifications: false },
  { id: 'w1', title: 'Work', allowsModifications: true },
  { id: 'w2', title: 'work!', allowsModifications: true },
];
const timed = {
  startDate: '2026-03-02T15:00:00Z',
  endDate: '2026-03-02T15:45:00Z',
  allDay: false,
  calendarId: 'h',
  repeats: false,
};
const events = [
  {
    ...timed,
    id: 'trip',
    title: 'Trip',
    allDay: true,
    startDate: '2026-03-03T05:00:00Z',
    endDate: '2026-03-06T05:00:00Z',
  },
  { ...timed, id: 'dentist', title: 'Dentist' },
  { ...timed, id: 'off', title: 'Dentists', status: 'canceled' },
  { ...timed, id: 'weekly', title: 'Standup', repeats: true },
  { ...timed, id: 'feast', title: 'Feast', calendarId: 'r' },
];
const open = { listId: 'h', dueDate: null, completed: false, completionDate: null, notes: null };
const reminders = [
  { ...open, id: 'done', title: 'A', completed: true, completionDate: '2026-03-01T12:00:00Z' },
  { ...open, id: 'undated', title: 'B' },
  { ...open, id: 'dated', title: 'C', dueDate: '2026-03-02T05:00:00Z' },
];

/** `writes` holds the calls to the companion that could change something. */
async function mac() {
  const writes: object[] = [];
  const noting =
    (reply: object): CompanionScript[string] =>
    ({ id: _id, requestID: _requestId, method, ...parameters }, socket) => {
      writes.push({ did: method.split('/').at(-1), ...parameters });
      return JSON.stringify(parameters).includes('Hang up') ? void socket.destroy() : reply;
    };
  const script: CompanionScript = {
    'calendar/calendars': () => ({ calendars: containers }),
    'calendar/events': () => ({ events }),
    'calendar/find': ({ eventId }) => ({ event: events.find(({ id }) => id === eventId) ?? null }),
    'reminders/lists': () => ({ lists: containers }),
    'reminders/list': () => ({ reminders }),
    'reminders/find': ({ reminderId }) => ({
      reminder: reminders.find(({ id }) => id === reminderId) ?? null,
    }),
    'contacts/list': () => ({ total: 5, contacts: [{ name: 'Ada' }] }),
    'apple-events/run': noting({}),
  };
  for (const verb of ['create', 'update', 'delete']) {
    script[`calendar/${verb}`] = noting({ event: events[1] });
    script[`reminders/${verb}`] = noting({ reminder: reminders[1] });
  }
  const companion = await startScriptedCompanion(
    Object.fromEntries(Object.entries(script).map(([name, answer]) => [`device-tools/${name}`, answer])),
  );
  onTestFinished(() => companion[Symbol.dispose]());
  const client = createDeviceToolsClient({ installDir: '', call: companion.call });
  return { writes, run: (toolId: string, input: object) => runMacDeviceTool(client, toolId, input, 0) };
}

test('reads events and reminders in local time and in order', async () => {
  const { run } = await mac();
  expect(await run(TOOL.readCalendar, { from: '2026-03-02', to: '2026-03-03' })).toMatchObject({
    to: '2026-03-04T00:00:00-05:00',
    events: [{ id: 'dentist', calendar: 'Family' }, {}, {}, { id: 'trip', end: '2026-03-05T23:59:59-05:00' }],
  });
  expect(await run(TOOL.readCalendar, { from: '2026-03-02', to: '2026-03-02', limit: 3 })).toMatchObject({
    truncated: false,
  });
  expect(await run(TOOL.readReminders, { status: 'all' })).toMatchObject({
    reminders: [{ due: '2026-03-02' }, { id: 'undated' }, { completedAt: '2026-03-01T07:00:00-05:00' }],
  });
  expect(await run(TOOL.contacts, { query: null, offset: 2.5 })).toMatchObject({ nextOffset: 3 });
});

const dentist = { id: 'dentist', currentTitle: 'Dentist', currentStart: '2026-03-02T10:00' };
const trip = { id: 'trip', currentTitle: 'Trip', currentStart: '2026-03-03' };
const lunch = { title: 'Lunch', start: '2026-03-02T12:00' };
const stored = (start: string, end: string) => ({
  startDate: `2026-03-${start}:00.000Z`,
  endDate: `2026-03-${end}:00.000Z`,
});

test.for<[string, object, object]>([
  [TOOL.writeCalendar, { ...dentist, delete: true }, { did: 'delete', eventId: 'dentist' }],
  [
    TOOL.writeCalendar,
    { ...dentist, start: '2026-03-04T09:00' },
    { did: 'update', eventId: 'dentist', fields: { allDay: false, ...stored('04T14:00', '04T14:45') } },
  ],
  // Across the change to summer time.
  [
    TOOL.writeCalendar,
    { ...trip, start: '2026-03-07' },
    {
      did: 'update',
      eventId: 'trip',
      fields: { allDay: true, timeZone: null, ...stored('07T05:00', '09T04:00') },
    },
  ],
  [
    TOOL.writeCalendar,
    { ...lunch, calendar: 'FAMILY' },
    {
      did: 'create',
      calendarId: 'h',
      fields: {
        title: 'Lunch',
        allDay: false,
        timeZone: 'America/New_York',
        ...stored('02T17:00', '02T18:00'),
      },
    },
  ],
  [
    TOOL.writeReminders,
    { id: 'dated', currentTitle: 'C', delete: true },
    { did: 'delete', reminderId: 'dated' },
  ],
  [
    TOOL.writeReminders,
    { id: 'dated', currentTitle: 'C', completed: true },
    { did: 'update', reminderId: 'dated', fields: { completed: true } },
  ],
  [
    TOOL.draftMail,
    { replyToId: 'm', subject: 'S', body: 'B' },
    { did: 'run', app: 'mail', op: 'draft', args: { replyToId: 'm', body: 'B' } },
  ],
])('what %s writes for %j', async ([toolId, input, written]) => {
  const { run, writes } = await mac();
  await run(toolId, input);
  expect(writes).toEqual([written]);
});

test('a call with wrong dates or an inexact target is refused, and nothing is written', async () => {
  const { run, writes } = await mac();
  const refusals: [string, object, string][] = [
    [TOOL.readCalendar, { from: '2026-02-30' }, 'from is not an ISO 8601 date'],
    [TOOL.readCalendar, { from: '2026-03-02T10:00', to: '2026-03-02T10:00' }, 'to must be after from'],
    [
      TOOL.writeCalendar,
      { ...dentist, id: 'trip', delete: true },
      'like "Dentist": "Dentist" (id dentist, starts 2026-03-02T10:00:00-05:00). Confirm',
    ],
    [
      TOOL.writeCalendar,
      { ...dentist, currentStart: '2026-03-02T11:00', delete: true },
      'starts 2026-03-02T10:00:00-05:00, not',
    ],
    [
      TOOL.writeCalendar,
      { ...dentist, id: 'weekly', currentTitle: 'Standup', delete: true },
      'The user can delete it',
    ],
    [
      TOOL.writeCalendar,
      { ...dentist, id: 'feast', currentTitle: 'Feast', notes: '' },
      "doesn't allow changes",
    ],
    [
      TOOL.writeCalendar,
      { ...trip, currentStart: '2026-03-03T00:00', delete: true },
      'just its date, 2026-03-03',
    ],
    [TOOL.writeCalendar, { ...dentist, id: 'stale', delete: true }, 'then delete it by id dentist.'],
    [TOOL.writeCalendar, { ...dentist, end: '2026-03-04' }, 'is a timed event, so pass date-times'],
    [TOOL.writeCalendar, { ...dentist, end: '2026-03-02T09:00' }, 'end must be after start'],
    [TOOL.writeCalendar, { ...lunch, delete: true }, 'id must be'],
    [TOOL.writeCalendar, { ...lunch, calendar: 'Work' }, 'any of the calendars "Work", "work!"'],
    [TOOL.writeCalendar, { ...lunch, calendar: 'Familly' }, 'Did you mean "Family"?'],
    [TOOL.writeCalendar, { ...lunch, calendar: 'Holidays' }, "doesn't allow new events"],
    [TOOL.writeReminders, { id: 'dated', currentTitle: 'B', delete: true }, 'is titled "C", not "B"'],
    [TOOL.writeNotes, { id: 'n', body: 'B' }, 'currentTitle is required with id'],
    [TOOL.draftMail, { to: [], body: 'B' }, 'a new email needs to'],
    ['other', {}, 'This Mac has no "other" tool.'],
  ];
  for (const [toolId, input, problem] of refusals) await expect(run(toolId, input)).rejects.toThrow(problem);
  expect(
    await run(TOOL.writeCalendar, { ...dentist, id: 'stale', currentTitle: 'Dentists', delete: true }),
  ).toEqual({ action: 'alreadyGone', id: 'stale' });
  expect(writes).toEqual([]);
});

test('a write whose answer is lost isn’t repeated, and is reported as unconfirmed', async () => {
  const { run, writes } = await mac();
  await expect(run(TOOL.writeNotes, { title: 'Hang up', body: 'B' })).rejects.toMatchObject({
    code: 'unconfirmed',
  });
  expect(writes).toHaveLength(1);
});

test.for<[string, string, boolean]>([
  ['Work', 'Wrok', false],
  ['Lunch', 'Lnuch', true],
  ['Lunch', 'Lnuhc', false],
  ['Café meeting', 'cafe-metign', true],
  ['🎉', '🎂', false],
])('"%s" is close to "%s": %s', ([one, other, isClose]) =>
  expect(TitleMatch.isClose(one, other)).toBe(isClose),
);
