import { expect, onTestFinished, test, vi } from 'vitest';
import type { GroupChatLog } from '../../../contracts/host/texting.ts';
import { realClock } from '../../../foundation/clock.ts';
import { shownValue } from '../../../foundation/resources/readState.ts';
import { createGroupChatLogStore } from './groupChatLog.ts';

test('a Bot that has left shows as gone from the chat until the backend says so too or ten minutes pass', async () => {
  const shown: GroupChatLog = { kind: 'shown', lines: [] };
  let log: GroupChatLog = shown;
  let passedMs = 0;
  const store = createGroupChatLogStore({
    clock: { ...realClock, monotonicNow: () => realClock.monotonicNow() + passedMs },
    desktop: {
      getOrvoBotMessagingGroupChatLog: async () => log,
      leaveOrvoBotMessagingGroup: async () => 'left',
    },
  });
  onTestFinished(store.dispose);
  const reads = (expected: GroupChatLog) =>
    vi.waitFor(() => expect(shownValue(store.snapshotsFor('bot').get())).toEqual(expected), { interval: 1 });
  store.connect();
  store.watch('bot');
  await reads(shown);
  await store.leave('bot');
  await reads({ kind: 'ended', stillInChat: false });
  for (log of [{ kind: 'ended', stillInChat: true } as const, shown]) {
    store.noteWindowFocus();
    await reads(log);
  }
  await store.leave('bot');
  await reads({ kind: 'ended', stillInChat: false });
  passedMs = 10 * 60_000;
  store.noteWindowFocus();
  await reads(shown);
});
