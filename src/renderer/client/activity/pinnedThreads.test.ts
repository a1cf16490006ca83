import { expect, test } from 'vitest';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import { createSliceRegistry } from '../persistence/sliceRegistry.ts';
import { createPinnedThreadsStore } from './pinnedThreads.ts';

test('pins come back at the next start of their account, also one with a very long name', async () => {
  const stored = new Map<string, string>();
  const clock = createManualClock();
  async function start(account: string) {
    const registry = createSliceRegistry({
      report() {},
      store: {
        read: async (key) => stored.get(key) ?? null,
        write: async (key, text) => void stored.set(key, text),
        remove: async (key) => void stored.delete(key),
        listKeys: async () => [...stored.keys()],
      },
    });
    const pins = createPinnedThreadsStore({ registry, clock });
    await pins.restore(account);
    return pins;
  }
  const task = { description: '', status: 'open', updatedAtMs: 1 } as const;
  (await start('ada')).note('bot', [
    { ...task, id: 'pinned', name: 'x'.repeat(121), pinnedAtMs: 2 },
    { ...task, id: 'loose', name: 'Tea' },
  ]);
  await clock.advance(500);
  await expect.poll(() => stored.size).toBe(1);

  expect((await start('ada')).snapshots.get()).toMatchObject([{ agentId: 'bot', id: 'pinned' }]);
  expect((await start('ben')).snapshots.get()).toEqual([]);
});
