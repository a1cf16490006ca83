import { expect, test, vi } from 'vitest';
import { realClock } from '../../../foundation/clock.ts';
import { type AgentTasksDeps, createAgentTaskLists } from './agentTasks.ts';
import { type AgentTask, threadMarksOf } from './threadMarks.ts';

const task: AgentTask = { id: 't', name: 'Tea', description: '', status: 'open', updatedAtMs: 1 };
const thread = { agentId: 'bot', taskId: 't' };

async function openLists() {
  const answers: PromiseWithResolvers<AgentTask[]>[] = [];
  const answer = () => answers[answers.push(Promise.withResolvers()) - 1]!.promise;
  const note = vi.fn<AgentTasksDeps['onShown']>();
  const getAgentTasks = vi
    .fn<AgentTasksDeps['source']['getAgentTasks']>(() => new Promise(() => {}))
    .mockResolvedValueOnce({ tasks: [task], automationTasks: [] });
  const source = {
    getAgentTasks,
    markAgentTaskDone: answer,
    markAgentTaskRead: answer,
    setAgentTaskPinned: answer,
  };
  const lists = createAgentTaskLists({ source, clock: realClock, onShown: note });
  await lists.reread('bot');
  /** Answers the call that went out first. */
  const reply = async (to: (call: PromiseWithResolvers<AgentTask[]>) => void) => {
    await vi.waitUntil(() => answers.length > 0);
    to(answers.shift()!);
  };
  return { lists, answers, reply, note, shown: () => lists.tasksNow('bot')[0] };
}

test('a failed press undoes only itself', async () => {
  const { lists, reply, shown } = await openLists();
  const done = lists.markDone(thread);
  void lists.setPinned({ ...thread, isPinned: true });
  expect(shown()).toMatchObject({ status: 'done', pinnedAtMs: expect.any(Number) });
  await reply(({ reject }) => reject(new Error('refused')));
  await expect(done).rejects.toThrow('refused');
  expect(shown()).toMatchObject({ status: 'open', pinnedAtMs: expect.any(Number) });
});

test('an unpin shows at once, and goes out only after the pin before it, which could overtake it', async () => {
  const { lists, answers, reply, shown } = await openLists();
  const pin = lists.setPinned({ ...thread, isPinned: true });
  const unpin = lists.setPinned({ ...thread, isPinned: false });
  await reply(({ resolve }) => {
    expect(answers).toEqual([]);
    resolve([{ ...task, pinnedAtMs: 5 }]);
  });
  await pin;
  expect(shown()).toEqual(task);
  await reply(({ resolve }) => resolve([task]));
  await unpin;
  expect(shown()).toEqual(task);
});

test('a thread that is done stays listed when the answers name only open ones', async () => {
  const { lists, reply, shown } = await openLists();
  for (const press of [lists.markDone(thread), lists.markRead({ ...thread, entryId: 'e' })]) {
    await reply(({ resolve }) => resolve([]));
    await press;
    expect(shown()).toMatchObject({ id: 't', status: 'done' });
  }
});

test('an answer for the last account pins nothing for the next', async () => {
  const { lists, reply, note } = await openLists();
  const pin = lists.setPinned({ ...thread, isPinned: true });
  await reply(({ resolve }) => {
    lists.reset();
    note.mockClear();
    resolve([{ ...task, pinnedAtMs: 5 }]);
  });
  await pin;
  expect(note).not.toHaveBeenCalled();
});

const started = { key: 'A-1', statusId: '', statusLabel: '', category: 'started' } as const;
test.each([
  [{ workingTaskSessionIds: ['task:t'] }, { unreadEntryId: 'e' }, true, 'unread'],
  [{ workingTaskSessionIds: ['task:t'] }, { status: 'done' as const }, false, null],
  [{ workingTaskSessionIds: ['task:t'], awaitingSessionIds: ['task:t'] }, {}, false, 'blocked'],
  [{}, { subagentIds: ['helper'] }, true, null],
  [{}, { subagentIds: ['helper'], status: 'done' as const }, false, null],
  [{}, { cloudAgentKsIds: ['helper'] }, true, null],
  [{ awaitingSessionIds: ['task:t'] }, { tracked: started }, true, 'blocked'],
])('the marks of a thread, case %#', (live, own, isWorking, dot) => {
  expect(threadMarksOf(live, { ...task, ...own }, ['helper'])).toEqual({ isWorking, dot });
});
