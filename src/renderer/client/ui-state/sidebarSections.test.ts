import { expect, test, vi } from 'vitest';
import { SidebarSectionsModel } from '../../../foundation/model/bots/sidebarSections.ts';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import { createClientPersistence } from '../persistence/persistenceStore.ts';
import { createSliceRegistry } from '../persistence/sliceRegistry.ts';
import { sidebarOrderOf } from '../roster/sidebarOrder.ts';
import { createTestHost } from '../testing/testHost.ts';
import { createHostCalls } from '../transport/hostCalls.ts';
import { createSidebarSectionsStore } from './sidebarSections.ts';

const work = { id: 'work', name: 'Work', agentIds: ['a'] };

async function open() {
  const { handlers, bridge } = createTestHost();
  const remote: Record<string, unknown> = { ada: [work] };
  const read = vi.fn(async ({ accountSlot }: Record<string, unknown>) => remote[String(accountSlot)] ?? null);
  const save = vi.fn(
    async ({ accountSlot, sections }: Record<string, unknown>) => (remote[String(accountSlot)] = sections),
  );
  Object.assign(handlers, { getHostSidebarSections: read, setHostSidebarSections: save });
  const desktop = createHostCalls(bridge.edge);
  const registry = createSliceRegistry({ store: createClientPersistence(desktop), report() {} });
  const clock = createManualClock();
  const store = createSidebarSectionsStore({ desktop, registry, clock });
  await store.restore('ada');
  const names = () => store.sections.get()?.map(({ name }) => name);
  return { store, remote, read, save, clock, names, settle: () => clock.advance(0) };
}

test('an edit before the first read adds to the user’s list, and is there at the next start', async () => {
  const { store, save, names, settle } = await open();
  store.commands.create('Home', ['a']);
  expect(names()).toEqual(['Home', 'Bots']);
  await settle();
  expect(save.mock.lastCall?.[0]).toMatchObject({
    base: [work, {}],
    sections: [{ id: 'work', agentIds: [] }, { name: 'Home', agentIds: ['a'] }, {}],
  });
  store.reset();
  await store.restore('ada');
  expect(names()).toEqual(['Work', 'Home', 'Bots']);
});

test('a failed save takes its edits back, and a retry makes them on the newer list', async () => {
  const { store, remote, save, names, settle } = await open();
  save.mockRejectedValueOnce(new Error('No.'));
  store.commands.rename(store.commands.create('New'), 'Home');
  await settle();
  expect([names(), store.saveFailure.get() !== null]).toEqual([['Work', 'Bots'], true]);

  remote.ada = [{ ...work, name: 'Office' }];
  store.loadFromBox();
  store.retry();
  await settle();
  expect([names(), store.saveFailure.get()]).toEqual([['Office', 'Home', 'Bots'], null]);
});

test.each([
  ['goes if it wasn’t saved', false],
  ['is kept if only the answer was lost', true],
])('a new section stays while its name is being typed, and then %s', async (_, isStored) => {
  const { store, remote, save, names, settle } = await open();
  save.mockImplementationOnce(async ({ sections }) => {
    if (isStored) remote.ada = sections;
    throw new Error('No.');
  });
  const release = store.holdEdits();
  store.commands.create('New');
  await settle();
  expect([names(), store.saveFailure.get()]).toEqual([['Work', 'New', 'Bots'], null]);
  release();
  await settle();
  expect([names()?.includes('New'), store.saveFailure.get() === null]).toEqual([isStored, isStored]);
});

test('a failed read is repeated, but not while the box sleeps', async () => {
  const { store, read, clock, names } = await open();
  read.mockRejectedValueOnce(new Error('asleep'));
  store.noteBoxAsleep(true);
  store.loadFromBox();
  await clock.advance(60_000);
  expect(names()).toBeUndefined();
  store.noteBoxAsleep(false);
  await clock.advance(2_000);
  expect(names()).toEqual(['Work', 'Bots']);
});

test('the answer to a save that comes after a change of account is ignored', async () => {
  const { store, save, names, settle } = await open();
  const answer = Promise.withResolvers<unknown>();
  save.mockReturnValueOnce(answer.promise);
  store.commands.remove('work');
  await settle();
  store.commands.create('Later');
  store.reset();
  await store.restore('bo');
  answer.resolve([work]);
  await settle();
  expect([names(), save.mock.calls.length]).toEqual([undefined, 1]);
});

test.each([
  ['without sections', [], [], 'cabd'],
  ['with sections', [{ ...work, agentIds: ['d', 'c', 'b'] }], [], 'cbda'],
  ['with a folded section', [{ ...work, agentIds: ['b'] }], ['work'], 'cad'],
])('the order of the sidebar %s', (_, list, folded, order) => {
  const sections = SidebarSectionsModel.withFolds(SidebarSectionsModel.normalize(list), folded);
  const agents = ['a', 'b', 'c', 'd'].map((id) => ({ id }));
  expect(sidebarOrderOf({ agents, pinnedIds: ['gone', 'c'], sections }).join('')).toBe(order);
});
