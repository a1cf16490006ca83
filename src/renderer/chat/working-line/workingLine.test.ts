import { expect, test } from 'vitest';
import { texts } from '../../platform/messages/activeCatalog.ts';
import { NO_ACTIVITY_DISPLAY, nextActivityDisplay } from './activityPace.ts';
import { NO_SEATS, reconcileReaderSeats } from './seatList.ts';
import { activityStatusTextOf } from './workingLineText.ts';

const tool = (name: string) => ({ kind: 'tool', tool: name });
const who = (...names: string[]) => names.map((name) => ({ id: name, name }));

test('an activity stands long enough to be read, and only the newest one waits', () => {
  const first = nextActivityDisplay(NO_ACTIVITY_DISPLAY, tool('a'), 1000);
  const waiting = nextActivityDisplay(nextActivityDisplay(first, tool('b'), 1100), tool('c'), 1799);
  expect(waiting).toMatchObject({ shown: tool('a'), queued: { activity: tool('c') } });
  expect(nextActivityDisplay(waiting, tool('c'), 1799)).toBe(waiting);
  expect(nextActivityDisplay(waiting, tool('c'), 1800)).toMatchObject({ shown: tool('c'), queued: null });
  expect(nextActivityDisplay(waiting, tool('a'), 1799)).toEqual(first);
});

test.each([
  [tool('Shell'), [], [], 'Running a command'],
  [tool('mcp_Calendar_search'), [], [], 'Connecting to Calendar'],
  [tool('SendToAgent'), [], who('Ada'), 'Messaging Otis · Ada is reading…'],
  [null, who('Pip', 'Wren'), [], 'Pip and Wren are working…'],
  [null, [], who('A', 'B', 'C', 'D'), 'A and 3 others are reading…'],
  [null, [], [], ''],
])('the status line of %j, %j and %j', (activity, members, readers, line) => {
  const facts = { activity, members, readers, phraseDraw: 0, targetAgentName: 'Otis' };
  expect(activityStatusTextOf(texts.get(), { ...facts, mode: 'working' })).toBe(line);
});

test('a reader who leaves and comes back keeps the seat', () => {
  const changed = reconcileReaderSeats(reconcileReaderSeats(NO_SEATS, who('A', 'B')), who('B', 'C'));
  expect(changed.map(({ member, isDeparting, enterRank }) => [member.id, isDeparting, enterRank])).toEqual([
    ['A', true, 0],
    ['B', false, 1],
    ['C', false, 0],
  ]);
  expect(reconcileReaderSeats(changed, who('B', 'C'))).toBe(changed);
  expect(reconcileReaderSeats(changed, who('C', 'B', 'A'))[0]).toMatchObject({
    member: { id: 'A' },
    isDeparting: false,
  });
});
