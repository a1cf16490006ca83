import { expect, test } from 'vitest';
import { createCell } from '../../../foundation/resources/cell.ts';
import { createStores, declareStore, type StoreDeclaration } from './createStores.ts';
import { createStoreFamily } from './storeFamily.ts';

/** `c: 'a b'` declares a store c that needs a and b. */
function declare(
  needs: Record<string, string>,
  steps: string[] = [],
): StoreDeclaration<object, unknown, never>[] {
  return Object.entries(needs).map(([name, names]) => ({
    name,
    dependencies: names.split(' ').filter(Boolean) as never[],
    create({ deps }) {
      steps.push(`${name}(${Object.keys(deps).join()})`);
      return { dispose: () => void steps.push(`${name} ends`) };
    },
  }));
}

test('stores are created after their dependencies, then by name, and disposed in reverse order', () => {
  const steps: string[] = [];
  createStores(declare({ c: 'a', b: '', a: '' }, steps), {}).dispose();
  expect(steps).toEqual(['a()', 'b()', 'c(a)', 'c ends', 'b ends', 'a ends']);
});

test.each([
  [{ s: 's' }, 'store dependency cycle: s → s'],
  [{ c: 'a', d: '', b: 'c', a: 'b' }, 'store dependency cycle: a → b → c → a'],
  [{ a: 'x', b: 'c', c: 'b' }, 'store "a" depends on "x", which is not declared'],
])('stores with the needs %o are refused before any is built', (needs, message) => {
  const steps: string[] = [];
  expect(() => createStores(declare(needs, steps), {})).toThrow(message);
  expect(steps).toEqual([]);
});

test('if creating stores fails, those created are disposed and the first error is reported', () => {
  const steps: string[] = [];
  const broken = (name: string, ownName: string) =>
    declareStore({ name, create: () => ({ snapshots: createCell(0, { name: ownName }), dispose: fail }) });
  const fail = () => {
    throw new Error('stuck');
  };
  const declarations = [...declare({ a: '', b: '' }, steps), broken('c', 'x')];
  const build = () => createStores(declarations, {});
  expect(build).toThrow('store construction failed, and 1 built stores failed to dispose');
  const wrongName = expect.objectContaining({ message: 'store "c" created a store named "x"' });
  expect(build).toThrow(expect.objectContaining({ cause: wrongName }));
  expect(steps.slice(0, 4)).toEqual(['a()', 'b()', 'b ends', 'a ends']);
});

test('stores receive their dependencies, ports and measures, and can be looked up', () => {
  const published: string[] = [];
  const rows = declareStore({
    name: 'rows',
    create: ({ ports }: { ports: { first: string } }) =>
      createStoreFamily({ name: 'rows', initial: (key: string) => `${ports.first}${key}` }),
  });
  const title = declareStore<{ get(): string }, unknown, { rows: ReturnType<typeof rows.create> }>({
    name: 'title',
    dependencies: ['rows'],
    create: ({ deps }) => ({ get: () => deps.rows.member('a').get() }),
  });
  const measures = {
    active: true,
    now: () => 0,
    record: ({ detail }: { detail: { store: string } }) => published.push(detail.store),
  };
  const stores = createStores([title, rows], { first: '#' }, { measures });
  expect(stores.get(title).get()).toBe('#a');
  stores.get(rows).member('a').set('b');
  expect(published).toEqual(['rows', 'rows']);

  stores.dispose();
  expect(stores.get(rows).snapshots.get().has('a')).toBe(false);
  expect(() => stores.get(declareStore({ name: 'x', create: () => ({}) }))).toThrow('no store is declared');
});
