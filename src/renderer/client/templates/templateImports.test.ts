import { expect, test } from 'vitest';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import { openTestClient } from '../testing/testClient.ts';
import { createTestHost } from '../testing/testHost.ts';

test('a cleared failure no longer shows, and the next try still makes the same Bot', async () => {
  const { client } = await openTestClient(createTestHost(), createManualClock());
  const store = client.botTemplateImports;
  const first = store.beginCreate('share')!;
  store.clearAttempt('share');
  expect(store.beginCreate('share'), 'while it is being made').toBeNull();
  store.markFailed('share', first, new Error('offline'));
  store.clearAttempt('share');
  expect(store.attempts.get().has('share')).toBe(false);
  expect(store.beginCreate('share')).toBe(first);
  store.completeCreate('share');
  expect(store.beginCreate('share')).not.toBe(first);
});
