import { expect, test } from 'vitest';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import { createAvatarCache } from './avatarCache.ts';
import { createDepartures } from './departures.ts';
import { createMainAgentStore } from './mainAgent.ts';
import { createCompletedRunCounts, createRunningSince, createSettledNonces } from './runFacts.ts';
import { transportFailure } from '../transport/failures.ts';
import { boxBot, createTestRoster, settled } from './testing/testRoster.ts';

test('runs are counted, timed and their last nonces kept', async () => {
  const { roster, clock, start, listBox, upsert } = createTestRoster(createManualClock());
  const deps = { roster: roster.snapshots, clock };
  const stores = [createCompletedRunCounts(deps), createRunningSince(deps), createSettledNonces(deps)];
  const facts = () => stores.map((store) => store.snapshots.get().get('a'));
  await start({ box: [boxBot('a', { isRunning: true })] });
  expect(facts()).toEqual([undefined, clock.now(), undefined]);
  listBox([]);
  listBox([boxBot('a')]);
  const nonces = Array.from({ length: 33 }, (_, n) => `n${n}`);
  for (const clientNonce of [...nonces, 'n5'])
    upsert({ id: 'a', lastTurnSettlement: { turnId: 't', outcome: 'ok', settledAtMs: 1, clientNonce } });
  expect(facts()).toEqual([1, undefined, nonces.slice(1)]);
});

test.each([
  ['note', 59_999, 'team-list', true],
  ['note', 60_000, 'server-roster', false],
  ['noteUntilTeamListed', 60_000, 'server-roster', true],
  ['noteUntilTeamListed', 0, 'team-list', false],
] as const)('a departure by %s, listed %i ms later by the %s, stays: %s', (how, laterMs, source, stays) => {
  let nowMs = 0;
  const departures = createDepartures(() => nowMs);
  departures[how]('a', null);
  nowMs = laterMs;
  departures.releaseListed(['a'], source);
  expect(departures.has('a')).toBe(stays);
});

test.each([
  ['a doubled id clears them all', 'a', 'data:b', false],
  ['an address is skipped alone', 'b', 'https://x', true],
])('stored pictures: %s', async (_, id, dataUrl, isKept) => {
  const { registry, stored } = createTestRoster(createManualClock());
  const entries = [
    { id: 'a', version: 'v', dataUrl: 'data:a' },
    { id, version: 'v', dataUrl },
  ];
  await registry.register('avatar-data').write('ada', { entries });
  const cache = createAvatarCache(registry);
  await cache.restore('ada');
  await settled();
  expect([cache.get('a') !== undefined, cache.get('b'), stored.size > 0]).toEqual([
    isKept,
    undefined,
    isKept,
  ]);
});

test('the main Bot is read again after a failure, and an older read doesn’t undo a choice', async () => {
  const { source, clock, answer } = createTestRoster(createManualClock());
  const mainAgent = createMainAgentStore({ source, clock });
  mainAgent.load();
  mainAgent.connect();
  await answer('getMainAgent', transportFailure('getMainAgent', 'offline', 'network'));
  await clock.advance(2000);
  void mainAgent.setMainAgent('b');
  await answer('setMainAgent', { agentId: 'b' });
  await answer('getMainAgent', { agentId: 'a' });
  expect(mainAgent.snapshots.get()).toEqual({ kind: 'known', agentId: 'b' });
  // The news of that choice. Without `afterChange`, the backend might still name the Bot before.
  mainAgent.noteChanged();
  expect(await answer('getMainAgent', { agentId: 'b' })).toEqual({ afterChange: true });
});
