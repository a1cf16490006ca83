import { expect, onTestFinished, test, vi } from 'vitest';
import type { BotMeetings } from '../../../contracts/host/meetings.ts';
import { realClock } from '../../../foundation/clock.ts';
import { createCell } from '../../../foundation/resources/cell.ts';
import { shownValue } from '../../../foundation/resources/readState.ts';
import { createMeetingsBySlot } from './botMeetings.ts';

const meetingAt = (status: string, endedAtMs?: number) =>
  ({
    meetingId: status,
    status,
    ...(endedAtMs !== undefined && { endedAtMs }),
  }) as BotMeetings['meetings'][0];

function openStore() {
  const accountSlot = createCell<string | null>('ada');
  const lists: PromiseWithResolvers<BotMeetings>[] = [];
  const seen: string[] = [];
  const store = createMeetingsBySlot({
    clock: realClock,
    session: { accountSlot, accountScope: () => new AbortController().signal, isDisposed: false },
    uiState: { markMeetingSeen: (agentId) => seen.push(agentId) },
    desktop: {
      listOrvoBotAgentMeetings: () => (lists[lists.length] = Promise.withResolvers<BotMeetings>()).promise,
      leaveMeeting: async () => {
        throw new Error('The Bot isn’t at that meeting.');
      },
      updateMeetingSettings: async () => {},
    },
  });
  onTestFinished(store.dispose);
  return { store, lists, seen, accountSlot };
}

const answer = (...meetings: BotMeetings['meetings']): BotMeetings => ({ visible: true, meetings });

test('changes while meetings are being listed cause one more listing, and only a live meeting is noted', async () => {
  const { store, lists, seen } = openStore();
  const { snapshots } = store.entryFor('bot');
  for (let change = 0; change < 4; change++) store.noteMeetingsChanged('bot');
  expect(lists).toHaveLength(1);
  lists[0]!.resolve(answer(meetingAt('ENDED', 5)));
  await vi.waitUntil(() => lists.length === 2, { interval: 1 });
  expect(seen).toEqual([]);
  lists[1]!.resolve(answer(meetingAt('LIVE')));
  await vi.waitUntil(() => shownValue(snapshots.get())?.meetings[0]?.status === 'LIVE', { interval: 1 });
  expect([lists.length, seen]).toEqual([2, ['bot']]);
});

test.for([
  ['somebody else has sent the Bot away', meetingAt('LIVE', 5), 'was-over'],
  ['the Bot is still there', meetingAt('LIVE'), 'The Bot isn’t at that meeting.'],
] as const)('a refusal to leave a meeting is judged by the newest list: %s', async ([, listed, expected]) => {
  const { store, lists } = openStore();
  store.entryFor('bot');
  store.noteMeetingsChanged('bot');
  const leaving = store
    .leave({ agentId: 'bot', meetingId: 'LIVE' })
    .catch((error: unknown) => (error as Error).message);
  await Promise.resolve();
  lists[0]!.resolve(answer(meetingAt('LIVE')));
  await vi.waitUntil(() => lists.length === 2, { interval: 1 });
  lists[1]!.resolve(answer(listed));
  await vi.waitUntil(() => lists.length === 3, { interval: 1 });
  lists[2]!.resolve(answer(listed));
  expect(await leaving).toBe(expected);
});

test('a list that arrives after a change of account is dropped, and read again when the account is back', async () => {
  const { store, lists, seen, accountSlot } = openStore();
  const ofAda = store.entryFor('bot');
  store.noteMeetingsChanged('bot');
  accountSlot.set('grace');
  lists[0]!.resolve(answer(meetingAt('LIVE')));
  await new Promise((resolve) => setTimeout(resolve, 5));
  expect([shownValue(ofAda.snapshots.get()), seen]).toEqual([undefined, []]);

  accountSlot.set('ada');
  store.connect();
  lists.at(-1)!.resolve(answer(meetingAt('LIVE')));
  await vi.waitUntil(() => shownValue(ofAda.snapshots.get()) !== undefined, { interval: 1 });
});
