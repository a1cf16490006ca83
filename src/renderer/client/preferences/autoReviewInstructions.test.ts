import { expect, test, vi } from 'vitest';
import type { ReviewInstructions } from '../../../contracts/host/desktopSettings.ts';
import { realClock } from '../../../foundation/clock.ts';
import { shownValue } from '../../../foundation/resources/readState.ts';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import { openTestClient } from '../testing/testClient.ts';
import { createTestHost } from '../testing/testHost.ts';

test('saved instructions show at once, even if news of a change comes during the save', async () => {
  const host = createTestHost();
  let held: ReviewInstructions = { isEnabled: true, allowInstructions: [], blockInstructions: [] };
  const answered = Promise.withResolvers<void>();
  const set = vi.fn(async ({ instructions }: Record<string, unknown>) => {
    held = instructions as ReviewInstructions;
    await answered.promise;
    return held;
  });
  const get = vi.fn((): unknown => held);
  Object.assign(host.handlers, { getAutoReviewInstructions: get, setAutoReviewInstructions: set });
  const { client } = await openTestClient(host, createManualClock());
  const store = client.autoReviewInstructions;

  const saved = store.withFresh((fresh, write) => write({ ...fresh!, isEnabled: false }));
  await vi.waitUntil(() => set.mock.calls.length > 0);
  const slow = Promise.withResolvers<ReviewInstructions>();
  get.mockReturnValue(slow.promise);
  store.noteChanged();
  answered.resolve();
  await saved;
  expect(shownValue(store.snapshots.get())?.isEnabled).toBe(false);

  await vi.waitUntil(() => store.snapshots.get().status === 'loading');
  slow.resolve({ ...held, allowInstructions: ['Write to strangers'] });
  await vi.waitUntil(() => shownValue(store.snapshots.get())?.allowInstructions.length);
});

test('instructions whose answer was lost count as saved only if the backend has stored them', async () => {
  const host = createTestHost();
  let held: ReviewInstructions = { isEnabled: true, allowInstructions: [], blockInstructions: [] };
  let isTaken = true;
  Object.assign(host.handlers, {
    getAutoReviewInstructions: () => held,
    setAutoReviewInstructions({ instructions }: { instructions: ReviewInstructions }) {
      if (isTaken) held = instructions;
      throw new Error('no answer');
    },
  });
  const { client } = await openTestClient(host, realClock);
  const turn = (isEnabled: boolean) =>
    client.autoReviewInstructions.withFresh((fresh, write) => write({ ...fresh!, isEnabled }));
  expect(await turn(false)).toMatchObject({ isEnabled: false });
  isTaken = false;
  await expect(turn(true)).rejects.toThrow();
});
