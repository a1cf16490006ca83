import { expect, onTestFinished, test, vi } from 'vitest';
import { isStringArray } from '../../../foundation/validate/records.ts';
import { withMember } from '../../../foundation/withMember.ts';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import { createTestHost, type TestHost } from '../testing/testHost.ts';
import { createHostCalls } from '../transport/hostCalls.ts';
import { createClientPersistence } from './persistenceStore.ts';
import { popoutRegistry } from './popoutRegistry.ts';
import { createSharedValue } from './sharedValue.ts';
import { createSliceRegistry } from './sliceRegistry.ts';

const KEY = 'account/ada/archived-threads';
const envelope = (schemaVersion: number, value: unknown) => JSON.stringify({ schemaVersion, value });
const keptBy = ({ stored }: TestHost) => JSON.parse(stored.get(KEY) ?? 'null')?.value;

function openWindow(host: TestHost, kind: 'main' | 'pop-out' = 'main') {
  const store = createClientPersistence(createHostCalls(host.bridge.edge));
  const clock = createManualClock();
  const registry = createSliceRegistry({ store, report() {}, clock });
  const list = createSharedValue<readonly string[]>({
    registry: kind === 'main' ? registry : popoutRegistry(registry),
    slice: 'archived-threads',
    initial: [],
    parse: (stored) => (isStringArray(stored) ? stored : undefined),
  });
  onTestFinished(list.dispose);
  const add = (id: string) => list.change((ids) => withMember(ids, id, true));
  return { ...list, store, clock, add, shown: () => list.snapshots.get() };
}

test('two windows that change a value at once both keep their changes, and show the other’s', async () => {
  const host = createTestHost();
  const [main, popout] = [openWindow(host), openWindow(host, 'pop-out')];
  await Promise.all([main.restore('ada'), popout.restore('ada')]);
  for (const id of ['1', '2', '3']) {
    main.add(`main ${id}`);
    popout.add(`pop-out ${id}`);
  }
  expect(main.shown()).toEqual(['main 1', 'main 2', 'main 3']);
  await vi.waitFor(() => expect([main.shown().length, popout.shown().length]).toEqual([6, 6]));
  expect([main.shown(), popout.shown()]).toEqual([keptBy(host), keptBy(host)]);
});

test('a window that reads all its entries at once hears of what another changes meanwhile', async () => {
  const host = createTestHost();
  const main = openWindow(host);
  await main.restore('ada');
  const popout = openWindow(host, 'pop-out');
  await popout.store.stage({ include: ['account/ada/'], exclude: [] }).loaded;
  main.add('later');
  await vi.waitUntil(() => keptBy(host));
  await popout.restore('ada');
  popout.add('own');
  await vi.waitFor(() => expect(keptBy(host)).toEqual(['later', 'own']));
  await vi.waitFor(() => expect(popout.shown()).toEqual(['later', 'own']));
});

test('a value that can’t be read isn’t overwritten, and gets the changes once it can be read', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const host = createTestHost();
  host.stored.set(KEY, envelope(1, ['old']));
  const read = host.handlers.readClientPersistence!;
  host.handlers.readClientPersistence = () => Promise.reject(new Error('disk'));
  const list = openWindow(host);
  await list.restore('ada');
  list.add('one');
  await vi.waitFor(() => expect(console.error).toHaveBeenCalled());
  expect([list.shown(), keptBy(host)]).toEqual([['one'], ['old']]);
  host.handlers.readClientPersistence = read;
  await list.clock.advance(2_000);
  await vi.waitFor(() => expect(keptBy(host)).toEqual(['old', 'one']));
  await vi.waitFor(() => expect(list.shown()).toEqual(['old', 'one']));
});

test.each([
  ['of a later version stays until the next change', envelope(2, ['newer']), envelope(2, ['newer'])],
  ['that makes no sense goes', envelope(1, 5), undefined],
])('an entry %s', async (_, text, left) => {
  const host = createTestHost();
  host.stored.set(KEY, text);
  const list = openWindow(host);
  await list.restore('ada');
  expect([list.shown(), host.stored.get(KEY)]).toEqual([[], left]);
  list.add('one');
  expect(list.shown()).toEqual(['one']);
  await vi.waitFor(() => expect(host.stored.get(KEY)).toBe(envelope(1, ['one'])));
});
