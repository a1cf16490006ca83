import { expect, test } from 'vitest';
import { createStoreFamily } from './storeFamily.ts';

test('a store family reports added and removed members, not changes to them', () => {
  const rows = createStoreFamily({ initial: (id: number) => ({ id, title: '' }) });
  let told = 0;
  rows.snapshots.subscribe(() => told++);
  const first = rows.member(1);
  const before = rows.snapshots.get();
  rows.member(2);
  first.set({ id: 1, title: 'a' });
  expect(told).toBe(2);
  expect([before.keys(), before.has(2), before.state(1)]).toEqual([[1], false, { id: 1, title: 'a' }]);

  rows.forget(1);
  const now = rows.snapshots.get();
  expect([now.keys(), now.peek(1), told]).toEqual([[2], null, 3]);
  expect(rows.member(1)).not.toBe(first);
});

test('members of a group are removed only once all of them are forgotten', () => {
  const tabs = createStoreFamily({ initial: () => 0, groupOf: (key: string) => key.at(0) });
  for (const key of ['a1', 'a2', 'b1']) tabs.member(key);
  tabs.forget('a1');
  expect(tabs.snapshots.get().keys()).toEqual(['a1', 'a2', 'b1']);
  tabs.forget('a2');
  expect(tabs.snapshots.get().keys()).toEqual(['b1']);
});

test('forgotten members are cleaned up once they make up half of the family', () => {
  const family = createStoreFamily({ initial: () => 0 });
  for (let key = 0; key < 10; key++) family.member(key);
  const lengths = [0, 1, 2, 3, 4].map((key) => {
    family.forget(key);
    return family.snapshots.get().order.length;
  });
  expect(lengths).toEqual([10, 10, 10, 10, 5]);
});
