import { expect, test, vi } from 'vitest';
import { createCell } from '../../../foundation/resources/cell.ts';
import { createResource } from '../../../foundation/resources/resource.ts';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import { hostRefusal, transportFailure } from '../transport/failures.ts';
import { createRereading } from './rereading.ts';

async function show(error: Error, { isParked = false } = {}) {
  const clock = createManualClock();
  const isBoxParked = createCell(isParked);
  const rereading = createRereading({ clock, isOnline: createCell(true), isBoxParked });
  const read = vi.fn((): Promise<string> => Promise.reject(error));
  const { snapshots, refresh } = createResource({ read, clock });
  const hide = rereading.rereadSubscriber(snapshots, () => void refresh())(() => {});
  await refresh();
  return { clock, isBoxParked, read, hide, isQuiet: () => rereading.quietCold.get().held.has(snapshots) };
}

test('a first failure shows as loading, the second as failed, and retries end with the last screen', async () => {
  const { clock, read, hide, isQuiet } = await show(transportFailure('read', 'Lost.', 'network'));
  expect(isQuiet()).toBe(true);
  await clock.advance(2_000);
  expect([read.mock.calls.length, isQuiet(), clock.pendingMs().length]).toEqual([2, false, 1]);
  hide();
  expect(clock.pendingMs()).toEqual([]);
});

test('a refusal is not read again, and a sleeping box only once it is awake', async () => {
  const refused = await show(hostRefusal('x/refused'));
  expect([refused.isQuiet(), refused.clock.pendingMs()]).toEqual([false, []]);

  const { clock, isBoxParked, read } = await show(transportFailure('read', 'Asleep.'), { isParked: true });
  expect(clock.pendingMs()).toEqual([]);
  read.mockResolvedValue('value');
  isBoxParked.set(false);
  await clock.advance(60_000);
  expect(read).toHaveBeenCalledTimes(2);
});
