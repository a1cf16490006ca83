import { expect, test, vi } from 'vitest';
import { storageOver } from '../testing/storedTexts.ts';
import { createTestHost } from '../testing/testHost.ts';
import { createHostCalls } from '../transport/hostCalls.ts';
import { createDismissedAgentsStore } from './dismissedAgents.ts';
import { openLastWrites } from './lastWrites.ts';
import { createClientPersistence } from './persistenceStore.ts';
import { createPersistedSlice } from './persistedSlice.ts';
import { persistenceSliceKey } from './sliceKeys.ts';
import { createSliceRegistry } from './sliceRegistry.ts';

function open() {
  const { stored, handlers, bridge } = createTestHost();
  const store = createClientPersistence(createHostCalls(bridge.edge));
  const report = vi.fn();
  const registry = createSliceRegistry({ store, report });
  const slice = createPersistedSlice({
    registry,
    slice: 'selection',
    parse: (value) => (typeof value === 'string' ? value : null),
  });
  return { stored, handlers, store, registry, slice, report };
}
const keyOfAda = 'account/ada/selection';
const envelope = (schemaVersion: number, value: unknown) => JSON.stringify({ schemaVersion, value });

test.each([
  ['a good entry is restored', envelope(1, 'x'), 'x', envelope(1, 'x'), ['ok']],
  ['an entry of another version stays for that version', envelope(2, 'x'), null, envelope(2, 'x'), []],
  ['an entry that makes no sense is removed', envelope(1, 5), null, undefined, ['corrupt']],
  ['a text that is no entry at all is removed', 'oops', null, undefined, ['corrupt']],
])('%s', async (_, text, value, left, outcomes) => {
  const { stored, slice, report } = open();
  stored.set(keyOfAda, text);
  expect(await slice.restore('ada')).toBe(value);
  await vi.waitFor(() => expect(stored.get(keyOfAda)).toBe(left));
  expect(report.mock.calls.map(([{ outcome }]) => outcome)).toEqual(outcomes);
});

test('an entry that couldn’t be read isn’t overwritten until it can be read', async () => {
  const { stored, handlers, slice } = open();
  stored.set(keyOfAda, envelope(1, 'old'));
  const read = handlers.readClientPersistence!;
  handlers.readClientPersistence = () => Promise.reject(new Error('disk'));
  expect(await slice.restore('ada')).toBeNull();
  slice.write('new');
  handlers.readClientPersistence = read;
  expect(await slice.restore('ada')).toBe('old');
  slice.write('new');
  expect(await slice.restore('ada')).toBe('new');
});

test('reads and writes still succeed if the line to the host breaks during the call', async () => {
  const { stored, handlers, slice } = open();
  const breakUnder = (method: string) => {
    const handler = handlers[method]!;
    handlers[method] = () => {
      handlers[method] = handler;
      throw new Error('the connection to the host was lost');
    };
  };
  stored.set(keyOfAda, envelope(1, 'old'));
  breakUnder('readClientPersistence');
  expect(await slice.restore('ada')).toBe('old');
  breakUnder('writeClientPersistence');
  slice.write('new');
  expect(await slice.restore('ada')).toBe('new');
});

test('a restore overtaken by another account gives nothing, and no write reaches the other account', async () => {
  const { stored, slice } = open();
  stored.set(keyOfAda, envelope(1, 'of ada'));
  const late = slice.restore('ada');
  slice.reset();
  expect(await slice.restore('b/o')).toBeNull();
  slice.write('of bo');
  expect(await late).toBeNull();
  expect(await slice.restore('b/o')).toBe('of bo');
  expect(Object.fromEntries(stored)).toEqual({
    [keyOfAda]: envelope(1, 'of ada'),
    'account/b%2Fo/selection': envelope(1, 'of bo'),
  });
});

test('of three accounts in quick succession, the one in the middle neither gets nor leaves anything', async () => {
  const { stored, handlers, slice } = open();
  stored.set('account/bo/selection', 'damaged').set('account/cy/selection', envelope(1, 'of cy'));
  const read = handlers.readClientPersistence!;
  const slowRead = Promise.withResolvers<void>();
  const reads = vi.fn(async (args: Record<string, unknown>) => {
    if (args.key === 'account/bo/selection') await slowRead.promise;
    return read(args);
  });
  handlers.readClientPersistence = reads;

  await slice.restore('ada');
  slice.write('queued when ada left');
  slice.reset();
  const ofBo = slice.restore('bo');
  await vi.waitUntil(() => reads.mock.calls.length === 2);
  slice.reset();
  expect(await slice.restore('cy')).toBe('of cy');
  // If it were taken for the current account's, this damaged entry would clear that one.
  slowRead.resolve();
  expect(await ofBo).toBeNull();
  expect(await slice.restore('cy')).toBe('of cy');
  expect(stored.has(keyOfAda)).toBe(false);
});

test.each([
  ['TAMB-E0702', 'quota', 'disk is full'],
  ['edge/handler-fault', 'io_error', 'on your computer'],
])('a write that the host refuses with %s is reported as %s', async (code, outcome, message) => {
  const store = createClientPersistence(
    createHostCalls({
      invoke: async () => ({ ok: false, failure: { code, detail: 'No.' } }),
      on: () => () => {},
    }),
  );
  const report = vi.fn();
  const writing = createSliceRegistry({ store, report }).register('selection').write('ada', 'x');
  await expect(writing).rejects.toThrow(message);
  expect(report).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ op: 'persist', outcome }));
});

test('many entries are read at once, and one that was written since is read anew', async () => {
  const { stored, handlers, store } = open();
  stored.set('account/ada/a', '1').set('account/ada/b', '2').set('account/bo/a', '3');
  const staged = store.stage({ include: ['account/ada/'], exclude: [] });
  await staged.loaded;
  const read = vi.spyOn(handlers, 'readClientPersistence');
  expect([await store.read('account/ada/a'), await store.read('account/ada/none')]).toEqual(['1', null]);
  expect(await store.listKeys('account/ada/')).toEqual(['account/ada/a', 'account/ada/b']);
  expect(read).not.toHaveBeenCalled();
  await store.write('account/ada/a', '4');
  expect([await store.read('account/ada/a'), await store.read('account/bo/a')]).toEqual(['4', '3']);
});

test('what a page stores while it unloads is there for the next page, though the host never got it', async () => {
  const { stored, handlers, bridge } = createTestHost();
  const tab = new Map([['foreign', 'x']]);
  const load = () => {
    const page = new EventTarget();
    const lastWrites = openLastWrites(storageOver(tab), page);
    const store = createClientPersistence(createHostCalls(bridge.edge), null, lastWrites);
    return { store, leave: () => page.dispatchEvent(new Event('pagehide')) };
  };
  const { writeClientPersistence, removeClientPersistence } = handlers;
  const first = load();
  await first.store.write('global/heard', 'old');
  await first.store.write('global/sent', 'old');
  handlers.writeClientPersistence = handlers.removeClientPersistence = () => new Promise(() => {});
  void first.store.write('global/on-its-way', 'new').then(() => first.store.write('global/queued', 'new'));
  first.leave();
  await Promise.resolve();
  void first.store.write('global/typed', 'newer');
  void first.store.write('global/typed', 'newest');
  void first.store.remove('global/sent');
  stored.set('global/heard', 'by another window');
  // Reloaded once more, before the host has answered.
  load().leave();

  Object.assign(handlers, { writeClientPersistence, removeClientPersistence });
  const { store } = load();
  const staged = store.stage({ include: ['global/'], exclude: [] });
  await staged.loaded;
  const keys = ['heard', 'on-its-way', 'queued', 'typed', 'sent'];
  expect(await Promise.all(keys.map((key) => store.read(`global/${key}`)))).toEqual([
    'by another window',
    'new',
    'new',
    'newest',
    null,
  ]);
  expect([...tab.keys()]).toEqual(['foreign']);
});

test('a last write too large for the tab’s storage holds back the writes after it', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  const tab = new Map<string, string>();
  const storage = storageOver(tab);
  const { setItem } = storage;
  storage.setItem = (key, text) => {
    if (text.length > 100) throw new DOMException('', 'QuotaExceededError');
    setItem(key, text);
  };
  const page = new EventTarget();
  const lastWrites = openLastWrites(storage, page);
  const unheard = () => new Promise<void>(() => {});
  void lastWrites
    .keep('prompt', 'x'.repeat(200), unheard)
    .then(() => lastWrites.keep('its-draft', null, unheard));
  page.dispatchEvent(new Event('pagehide'));
  await new Promise(setImmediate);
  expect([...tab]).toEqual([]);
});

test('what an older version kept in the page moves to the host', async () => {
  const { stored, handlers, bridge } = createTestHost();
  const older = new Map([
    ['global/shell-layout', 'x'],
    ['foreign', 'y'],
  ]);
  const storage = storageOver(older);
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  handlers.hasMigratedClientPersistence = () => Promise.reject(new Error('starting'));
  const store = createClientPersistence(createHostCalls(bridge.edge), storage);
  expect(await store.read('global/shell-layout')).toBe('x');
  handlers.hasMigratedClientPersistence = () => false;
  handlers.migrateClientPersistence = ({ entries }) => {
    for (const { key, value } of entries as { key: string; value: string }[]) stored.set(key, value);
  };
  await store.write('global/other', 'z');
  expect([...stored.keys(), ...older.keys()]).toEqual(['global/shell-layout', 'global/other', 'foreign']);
});

test('the 200 Bots dismissed last are remembered', async () => {
  const { registry } = open();
  const dismissed = createDismissedAgentsStore(registry);
  dismissed.dismiss('too early');
  await dismissed.restore('ada');
  for (let id = 0; id <= 200; id++) dismissed.dismiss(String(id));
  const ids = Array.from({ length: 200 }, (_, index) => String(index + 1));
  expect(dismissed.snapshots.get()).toEqual(ids);
});

test.each([
  [null, undefined, 'needs a resolved account slot'],
  ['ada', 0, 'needs a positive integer team id'],
  ['ada', 2 ** 53, 'needs a positive integer team id'],
])('slot %s with team %s has no key', (slot, team, message) => {
  const slice = { slice: 'team-templates', accountSensitive: true } as const;
  expect(() => persistenceSliceKey(slice, slot, team)).toThrow(message);
});
