import { mkdtempSync, readdirSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { ACCOUNT_CHANGED } from '../../contracts/host/persistedSlices.ts';
import { createManualClock } from '../../foundation/timing/testing/manualClock.ts';
import { decodeBase32Name, encodeBase32Name } from './base32Name.ts';
import { createClientPersistenceStore } from './clientPersistence.ts';
import { createLastWrites } from './lastWrites.ts';
import { persistenceHandlers } from './persistenceHandlers.ts';

let folder: string;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'persistence-'));
});
afterEach(() => rmSync(folder, { recursive: true }));

test('texts can be stored under any key, and other files in the folder are ignored', async () => {
  const store = createClientPersistenceStore(join(folder, 'kept'));
  expect([await store.read('a'), await store.listKeys(''), await store.hasMigrated()]).toEqual([
    null,
    [],
    false,
  ]);
  // The ids of a Bot, a thread and an entry can all stand in one key.
  const ids = '3eb9ff6a-eba9-4c10-8c46-c04081f2a6d5'.repeat(4);
  const keys = ['a.roster', 'A.roster', 'a/../../b', 'a.Ünï 😀', `c/${ids}`, `c/${ids}/${ids}`];
  await Promise.all(keys.map((key) => store.write(key, `of ${key}`)));
  writeFileSync(join(folder, 'kept', 'notes.txt'), '');
  await store.write('b.roster', 'b');

  const again = createClientPersistenceStore(join(folder, 'kept'));
  expect(await again.readMany({ include: ['a', 'b'], exclude: ['a/'] })).toEqual({
    'a.roster': 'of a.roster',
    'a.Ünï 😀': 'of a.Ünï 😀',
    'b.roster': 'b',
  });
  expect((await again.listKeys('')).sort()).toEqual([...keys, 'b.roster'].sort());
  expect(readdirSync(folder)).toEqual(['kept']);
  await again.remove('b.roster');
  expect(await again.read('b.roster')).toBe(null);
  await Promise.all(keys.map((key) => again.remove(key)));
  expect(readdirSync(join(folder, 'kept'))).toEqual(['notes.txt']);
  await expect(again.write('k'.repeat(2000), '')).rejects.toThrow('too long');
});

test('the last of many writes stays, and an import overwrites nothing', async () => {
  const store = createClientPersistenceStore(folder);
  const values = Array.from({ length: 20 }, (_, index) => 'x'.repeat(200_000 - index * 10_000) + index);
  const writes = values.map((value) => store.write('draft', value));
  expect(await store.read('draft')).toBe(values.at(-1));
  await Promise.all(writes);
  await store.migrate([
    { key: 'draft', value: 'old' },
    { key: 'pins', value: 'old pins' },
  ]);
  expect([await store.read('draft'), await store.read('pins'), await store.hasMigrated()]).toEqual([
    values.at(-1),
    'old pins',
    true,
  ]);
});

test('a page reads only its own account’s data, and may still write for one that has just left', async () => {
  const { readClientPersistence, readManyClientPersistence, listClientPersistenceKeys, ...handlers } =
    persistenceHandlers({
      store: createClientPersistenceStore(folder),
      getStatus: async () => ({ kind: 'logged-in', authId: 'ada', profileReady: true }),
      onReadyToClose() {},
    });
  for (const key of ['account/ada/roster', 'account/adam/roster', 'global/shell-layout'])
    await handlers.writeClientPersistence({ key, value: key });
  const readMany = (...include: string[]) => readManyClientPersistence({ include, exclude: [] });
  expect(Object.keys(await readMany('account/ada/', 'global/')).sort()).toEqual([
    'account/ada/roster',
    'global/shell-layout',
  ]);
  for (const read of [
    () => readClientPersistence({ key: 'account/adam/roster' }),
    () => readMany('account/ada/', 'account/adam/'),
    () => readMany(''),
    () => listClientPersistenceKeys({ prefix: 'account/ada' }),
  ])
    await expect(read()).rejects.toMatchObject({ code: ACCOUNT_CHANGED });
});

test.each([
  ['without the ending', 'orqw2yr2me'],
  ['that is empty otherwise', '.entry'],
  ['with a digit of another alphabet', '0000.entry'],
  ['with bits left over', `${encodeBase32Name('a').slice(0, -7)}f.entry`],
  ['that is no text', '7777.entry'],
  ['of somebody else', 'mfrgg.entry'],
])('a file name %s isn’t one of the store’s own', (_, name) => {
  expect(decodeBase32Name(name)).toBe(null);
});

test.each(['answers', 'hangs', 'ends'])(
  'a close and a quit wait for a window’s writes, and go on when it %s',
  async (how) => {
    const clock = createManualClock();
    const done: string[] = [];
    const windowOf = (name: string) => ({ destroy: () => void done.push(name) });
    const [main, popout] = [windowOf('main'), windowOf('popout')];
    const ends = new Map<unknown, () => void>();
    const lastWrites = createLastWrites({
      clock,
      tellPage() {},
      whenPageEnds(window, fn) {
        ends.set(window, fn);
        return () => void ends.delete(window);
      },
    });
    lastWrites.closeAfterWrites(popout);
    const quit = Promise.all([main, popout].map(lastWrites.collect)).then(() => done.push('quit'));
    lastWrites.noteDone(main);
    await new Promise(setImmediate);
    expect(done).toEqual([]);
    if (how === 'answers') lastWrites.noteDone(popout);
    else if (how === 'ends') ends.get(popout)!();
    else await clock.advance(3_000);
    await quit;
    expect(done).toEqual(['popout', 'quit']);
  },
);
