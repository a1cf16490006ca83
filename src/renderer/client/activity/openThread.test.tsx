import { expect, onTestFinished, test, vi } from 'vitest';
import { createThreadOpener, type OpenThreadDeps } from './openThread.ts';

test.each([
  [['made'], 'at once', 1],
  [['made'], 'late', 1],
  [['made'], 'late, after an answer that was lost,', 1],
  [['begun by the Bot', 'made'], 'at once', 0],
])('a new thread opens only if no other came with it: %s, listed %s', async (ids, when, count) => {
  const listed: { id: string }[] = [{ id: 'old' }];
  const opener = createThreadOpener({
    source: {
      getAgentTasks: async () => ({ tasks: [...listed], automationTasks: [] }),
      async createThreadFromMessage() {
        const list = () => listed.unshift(...ids.map((id) => ({ id })));
        if (when === 'at once') list();
        else setTimeout(list, 50);
        if (when !== 'late' && when !== 'at once') throw new Error('lost');
        return null;
      },
    },
    lists: { refresh() {} },
    selection: { readSelectCount: () => 0 },
    session: { accountScope: () => new AbortController().signal },
  } as unknown as OpenThreadDeps);
  const show = vi.fn();
  await opener.startThread({ agentId: 'bot', entryId: 'entry' }, { whenReady: async () => {}, show });
  expect(show).toHaveBeenCalledTimes(count);
});

test.each([
  ['', 2],
  ['Buy paper and', 1],
])('a thread that can’t be finished opens again, unless the user writes: %j', async (written, selections) => {
  const field = document.createElement('textarea');
  document.body.append(field);
  onTestFinished(() => field.remove());
  field.value = written;
  field.focus();
  const select = vi.fn();
  const opener = createThreadOpener({
    lists: { markDone: () => Promise.reject(new Error('refused')), tasksNow: () => [], refresh() {} },
    selection: {
      readCurrentAgentId: () => 'bot',
      readCurrentSessionId: () => 'task:t',
      readSelectCount: () => 0,
      select,
    },
    roster: { agentNow: () => undefined },
    tasksView: { snapshots: { get: () => 'closed' } },
    clock: { now: () => 0 },
  } as unknown as OpenThreadDeps);
  await expect(opener.markDone({ agentId: 'bot', taskId: 't' })).rejects.toThrow('refused');
  expect(select).toHaveBeenCalledTimes(selections);
});
