import { expect, test, vi } from 'vitest';
import { createClientPersistence } from '../persistence/persistenceStore.ts';
import { createSliceRegistry } from '../persistence/sliceRegistry.ts';
import { createTestHost } from '../testing/testHost.ts';
import { createHostCalls } from '../transport/hostCalls.ts';
import { cardKeyOf, createNotificationsEnableCardLatch } from './notificationsCardLatch.ts';

const [first, second] = [
  { agentId: 'bot', entryId: '1' },
  { agentId: 'bot', entryId: '2' },
];

function openLatch() {
  const store = createClientPersistence(createHostCalls(createTestHost().bridge.edge));
  return createNotificationsEnableCardLatch(createSliceRegistry({ store, report: vi.fn() }));
}

test('the newest card that an account puts away is kept, for that account alone', async () => {
  const latch = openLatch();
  const held = { kind: 'held', cardKey: cardKeyOf(second) };
  latch.hold(first);
  const restoring = latch.restore('ada');
  latch.hold(first);
  latch.hold(second);
  await restoring;
  expect(latch.snapshots.get()).toEqual(held);
  await latch.restore('ada');

  latch.reset();
  await latch.restore('bob');
  expect(latch.snapshots.get().kind).toBe('open');
  latch.reset();
  const overtaken = latch.restore('ada');
  latch.reset();
  await overtaken;
  expect(latch.snapshots.get().kind).toBe('open');
  await latch.restore('ada');
  expect(latch.snapshots.get()).toEqual(held);
});
