import { expect, test, vi } from 'vitest';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import { registryOver } from '../testing/storedTexts.ts';
import { createPinnedThreadsStore } from './pinnedThreads.ts';
import { createThreadArchive } from './threadArchive.ts';

const task = { id: 'a', name: 'Tea', description: '', status: 'open', updatedAtMs: 1 } as const;
const thread = { agentId: 'bot', taskId: 'a' };

test('pins come back at the next start of their account, also one with a very long name', async () => {
  const stored = new Map<string, string>();
  const clock = createManualClock();
  async function start(account: string) {
    const pins = createPinnedThreadsStore({ registry: registryOver(stored), clock });
    await pins.restore(account);
    return pins;
  }
  (await start('ada')).note('bot', [{ ...task, id: 'pinned', name: 'x'.repeat(121), pinnedAtMs: 2 }, task]);
  await clock.advance(500);
  await expect.poll(() => stored.size).toBe(1);

  expect((await start('ada')).snapshots.get()).toMatchObject([{ agentId: 'bot', id: 'pinned' }]);
  expect((await start('ben')).snapshots.get()).toEqual([]);
});

test('a thread stays archived for its account across starts, until it opens again', async () => {
  const stored = new Map<string, string>();
  async function start(account: string) {
    const store = createThreadArchive({
      registry: registryOver(stored),
      taskNow: () => task,
      async markDone() {},
    });
    await store.restore(account);
    return store;
  }
  const archivedAtStart = async (account: string) => [...(await start(account)).archiveMarks.get().keys()];
  await (await start('ada')).archive(thread);
  await expect.poll(() => archivedAtStart('ada')).toEqual(['bot/a']);
  expect(await archivedAtStart('ben')).toEqual([]);

  (await start('ada')).noteListed('bot', [task]);
  await expect.poll(() => archivedAtStart('ada')).toEqual([]);

  const [here, elsewhere] = [await start('ada'), await start('ada')];
  here.noteListed('bot', [task]);
  await elsewhere.archive(thread);
  await expect.poll(() => here.archiveMarks.get().size).toBe(1);
  // This window hasn't heard of the thread's end.
  here.noteListed('bot', [task]);
  expect(here.archiveMarks.get().size).toBe(1);
});

test('archiving twice makes one call, and a failure takes the mark back', async () => {
  const call = Promise.withResolvers<void>();
  const markDone = vi.fn(() => call.promise);
  const registry = registryOver(new Map());
  const { archive, archiveMarks } = createThreadArchive({ registry, taskNow: () => task, markDone });
  const first = archive(thread);
  void archive(thread);
  expect(markDone.mock.calls).toEqual([[thread]]);
  call.reject(new Error('refused'));
  await expect(first).rejects.toThrow('refused');
  expect(archiveMarks.get().size).toBe(0);
});
