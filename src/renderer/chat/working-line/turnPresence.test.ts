import { expect, test } from 'vitest';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import { type AgentRow, blankRow } from '../../client/roster/agentRow.ts';
import { createExpiringItemSet } from './expiringItems.ts';
import { chatIndicatorState, type MemberPresence } from './turnPresence.ts';

const busy: AgentRow = { ...blankRow('a'), isRunning: true, isComposingMessage: true };
const reports = (...phases: MemberPresence['phase'][]) =>
  phases.map((phase) => ({ member: busy, phase, activity: null }));

test.each<[string, Partial<AgentRow>, MemberPresence[] | null, boolean[]]>([
  ['its own session leads', { runningSessionIds: ['c', 'b'] }, null, [true, true]],
  ['another session leads', { runningSessionIds: ['b', 'c'] }, null, [true, false]],
  ['only another session runs', { runningSessionIds: ['b'] }, null, [false, false]],
  ['all members only read', {}, reports('reading', 'reading'), [false, false]],
  ['one member types, one works', {}, reports('typing', 'working'), [true, false]],
])('running and composing when %s', (_, row, presence, expected) => {
  const { isRunning, isComposing } = chatIndicatorState({ ...busy, ...row }, 'c', presence);
  expect([isRunning, isComposing]).toEqual(expected);
});

const thread = 'task:t';
const asked = {
  awaitingSessionIds: [thread],
  awaitingUserResponse: { tabId: '', reason: 'Which day?', since: 0 },
};
test.each<[string, Partial<AgentRow>, Record<'main' | 'thread', boolean>]>([
  [
    'a thread of a Bot on the server',
    { runningSessionIds: [''], workingTaskSessionIds: [thread] },
    { main: false, thread: true },
  ],
  ['a thread of a Bot in the box', { workingTaskSessionIds: [thread] }, { main: false, thread: true }],
  ['the main chat', {}, { main: true, thread: false }],
  [
    'a thread, while the main chat waits for the user',
    {
      workingTaskSessionIds: [thread],
      awaitingUserResponse: { tabId: '', reason: 'Which day?', since: 0 },
    },
    { main: false, thread: true },
  ],
  [
    'none, while a thread waits for the user',
    { ...asked, isComposingMessage: false },
    { main: false, thread: false },
  ],
  ['the main chat, while a thread waits for the user', asked, { main: true, thread: false }],
])('only the conversation that the Bot works in is busy: %s', (_, row, expected) => {
  const isRunning = (sessionId: string) => chatIndicatorState({ ...busy, ...row }, sessionId).isRunning;
  expect({ main: isRunning(''), thread: isRunning(thread) }).toEqual(expected);
});

test('an item lapses soon after its run, unless the run goes on', async () => {
  const clock = createManualClock();
  const items = createExpiringItemSet(clock);
  const after = async (...runs: boolean[]) => {
    for (const isRunning of runs) items.observe([{ id: 'x' }], isRunning);
    await clock.advance(5_000);
    return items.released.get().has('x');
  };
  expect([await after(false), await after(true, false, true), await after(false)]).toEqual([
    false,
    false,
    true,
  ]);
});
