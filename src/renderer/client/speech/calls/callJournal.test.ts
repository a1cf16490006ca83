import { expect, test, vi } from 'vitest';
import type { ClientError } from '../../../../foundation/resources/clientFailure.ts';
import { createManualClock } from '../../../../foundation/timing/testing/manualClock.ts';
import type { VoiceCallRecord } from '../../../../foundation/voice-call/callRecord.ts';
import { registryOver } from '../../testing/storedTexts.ts';
import { cancellationFailure, hostRefusal, transportFailure } from '../../transport/failures.ts';
import { createCallJournal } from './callJournal.ts';

/** The host's store and the accounts' Bots, which outlive a window. */
function createWorld() {
  const stored = new Map<string, string>();
  const [recorded, woken]: [VoiceCallRecord[], string[]] = [[], []];
  const failures: ClientError[] = [];
  const presenceFailures: ClientError[] = [];
  const clock = createManualClock();
  let slot = 'ada';
  const openWindow = () => {
    const scope = new AbortController();
    const journal = createCallJournal({
      clock,
      registry: registryOver(stored),
      source: {
        async recordVoiceCall({ record }, options) {
          expect(options?.expectedAccountSlot).toBe(slot);
          const failure = failures.shift();
          if (failure) throw failure;
          recorded.push(record);
          return null;
        },
        async setVoiceCallPresence({ callId, closingLine }) {
          const failure = presenceFailures.shift();
          if (failure) throw failure;
          if (closingLine) woken.push(callId);
          return null;
        },
      },
      session: { accountSlot: { get: () => slot }, accountScope: () => scope.signal },
    });
    return journal;
  };
  return {
    ...{ stored, recorded, woken, failures, presenceFailures, clock, openWindow },
    signIn: (next: string) => (slot = next),
  };
}

const now = createManualClock().now();
const turn = { id: 't', speaker: 'user', text: 'Hello', atMs: now - 4000 } as const;
const live: VoiceCallRecord = {
  callId: 'call-1',
  agentId: 'wren',
  sessionId: '',
  startedAtMs: now - 8000,
  turns: [turn],
  nudges: [],
  toolCalls: [],
};
const ended: VoiceCallRecord = { ...live, endedAtMs: now, ending: 'hung-up' };

test('a call whose window has gone is recorded once, and not while it goes on', async () => {
  const world = createWorld();
  const [first, second] = [world.openWindow(), world.openWindow()];
  const line = first.open('ada', live.callId);
  line.put(live);
  await first.settled();
  await second.sweep();
  expect(world.recorded).toEqual([]);

  // As a lock ends with its page.
  line.leave(live);
  await vi.waitUntil(async () => {
    await second.sweep();
    return world.recorded.length > 0;
  });
  await second.sweep();
  expect(world.recorded).toEqual([{ ...live, endedAtMs: turn.atMs, ending: 'disconnected' }]);
  expect([world.woken, world.stored.size]).toEqual([['call-1'], 0]);
});

const boxIsBlocked = hostRefusal('box/blocked', 'Blocked', { transportKind: 'box_blocked' });

test.each([
  ['no network', transportFailure('recordVoiceCall', 'away', 'network')],
  ['a box that is blocked, paused or parked', boxIsBlocked],
  ['an account that leaves', cancellationFailure()],
])('a call record held up by %s is kept and sent later', async (_, failure) => {
  const world = createWorld();
  const journal = world.openWindow();
  world.failures.push(failure);
  expect(await journal.open('ada', ended.callId).end(ended)).toEqual({ kind: 'kept' });
  expect([world.recorded, world.woken]).toEqual([[], []]);
  await world.clock.advance(2000);
  await vi.waitUntil(() => world.stored.size === 0);
  expect([world.recorded, world.woken]).toEqual([[ended], ['call-1']]);
});

test('a call whose record has landed never counts as refused, and its Bot is woken later', async () => {
  const world = createWorld();
  const journal = world.openWindow();
  world.presenceFailures.push(boxIsBlocked);
  expect(await journal.open('ada', ended.callId).end(ended)).toEqual({ kind: 'kept' });
  await world.clock.advance(2000);
  await vi.waitUntil(() => world.stored.size === 0);
  expect(world.woken).toEqual(['call-1']);

  world.presenceFailures.push(hostRefusal('agent/not-found'));
  expect(await journal.open('ada', ended.callId).end(ended)).toEqual({ kind: 'landed' });

  world.failures.push(hostRefusal('agent/not-found'));
  expect(await journal.open('ada', ended.callId).end(ended)).toMatchObject({ kind: 'refused' });
  expect(world.stored.size).toBe(0);
});

test('a call record of an account that left waits for its return, and no other account gets it', async () => {
  const world = createWorld();
  const journal = world.openWindow();
  journal.open('ada', ended.callId).leave(ended);
  await journal.settled();
  world.signIn('grace');
  await journal.sweep();
  expect(world.recorded).toEqual([]);
  world.signIn('ada');
  await vi.waitUntil(async () => {
    await journal.sweep();
    return world.recorded.length === 1;
  });
});
