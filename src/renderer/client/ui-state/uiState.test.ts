import { expect, test, vi } from 'vitest';
import { createCell } from '../../../foundation/resources/cell.ts';
import { MINUTE_MS } from '../../../foundation/timing/durations.ts';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import { createClientPersistence } from '../persistence/persistenceStore.ts';
import { createSliceRegistry } from '../persistence/sliceRegistry.ts';
import { openTestClient } from '../testing/testClient.ts';
import { createTestHost } from '../testing/testHost.ts';
import { createHostCalls } from '../transport/hostCalls.ts';
import type { PinnedAgentsBox } from './pinnedAgents.ts';
import { createUiState } from './uiState.ts';

const LAYOUT = 'global/shell-layout';
const ACCOUNT = 'account/ada/shell-account';
const envelope = (schemaVersion: number, value: unknown) => JSON.stringify({ schemaVersion, value });
type Pins = readonly string[] | null;

async function open(
  entries: Record<string, string> = {},
  legacyEntries: Record<string, string> = {},
  { host = createTestHost(), isPopout = false } = {},
) {
  const { stored, bridge } = host;
  for (const [key, text] of Object.entries(entries)) stored.set(key, text);
  const legacy = new Map(Object.entries(legacyEntries));
  const clock = createManualClock();
  const remote = { box: null as Pins, server: null as Pins };
  const box = {
    get: vi.fn<PinnedAgentsBox['get']>(async () => remote.box),
    readServer: async () => remote.server,
    set: vi.fn<PinnedAgentsBox['set']>(async (ids) => (remote.box = ids)),
  };
  const ui = createUiState({
    registry: createSliceRegistry({
      store: createClientPersistence(createHostCalls(bridge.edge)),
      report() {},
    }),
    legacyPersistence: {
      getItem: (key) => legacy.get(key) ?? null,
      removeItem: (key) => void legacy.delete(key),
    },
    pinnedAgentsBox: box,
    mirrorUnreadFilterMenu() {},
    isBoxAsleep: createCell(false),
    isPopout,
    clock,
  });
  await ui.restore('ada');
  const settle = () => clock.advance(0);
  const load = () => (ui.loadPinnedAgentsFromBox(), settle());
  const kept = (key: string) => JSON.parse(stored.get(key) ?? 'null');
  return { ui, stored, legacy, box, remote, clock, settle, load, kept };
}

const flat = { sidebarWidth: 320, sidebarCollapsed: true };
test.each([
  [
    'widths are bounded',
    envelope(3, { sidebar: { expandedWidth: 500 }, infoPane: { width: 200 } }),
    [400, false, 280],
    3,
  ],
  ['the flat form is written anew', envelope(1, flat), [320, true, 320], 3],
  ['a newer form is left alone', envelope(4, flat), [280, false, 320], 4],
  ['what is no record goes', envelope(3, 'x'), [280, false, 320], undefined],
])('the stored layout: %s', async (_, text, shown, version) => {
  const { ui, settle, kept } = await open({ [LAYOUT]: text });
  await settle();
  const { expandedWidth, isCollapsed } = ui.sidebarLayout.get();
  expect([expandedWidth, isCollapsed, ui.infoPaneLayout.get().width]).toEqual(shown);
  expect(kept(LAYOUT)?.schemaVersion).toBe(version);
});

test('the old keys move into the slices and are removed', async () => {
  const old = {
    sidebarCollapsed: '1',
    infoPaneWidth: '250',
    pinnedAgents: '["a","a","b"]',
    reactionPins: 'x',
  };
  const { legacy, settle, kept } = await open({}, old);
  await settle();
  expect(kept(LAYOUT).value).toMatchObject({ sidebar: { isCollapsed: true }, infoPane: { width: 280 } });
  expect(kept(ACCOUNT).value).toMatchObject({ pinnedAgentIds: ['a', 'b'], hasJoinedCachedPins: false });
  expect(legacy.size).toBe(0);
});

test('the layout belongs to the computer; everything else belongs to the account and returns with it', async () => {
  const { ui, kept } = await open();
  ui.setSidebarLayout({ expandedWidth: 300.6, isCollapsed: false });
  ui.setSectionCollapsed('work', true);
  ui.setInfoPaneTab('a', 'media');
  ui.resetAgentRefs();
  await ui.restore('bo');
  expect([ui.collapsedSectionIds.get(), ui.infoPaneTabs.get().size]).toEqual([[], 0]);
  ui.resetAgentRefs();
  await ui.restore('ada');
  expect([ui.collapsedSectionIds.get(), ui.infoPaneTabs.get().get('a')]).toEqual([['work'], 'media']);
  expect(kept(LAYOUT).value.sidebar.expandedWidth).toBe(301);
});

test('choices made in a pop-out apply to all windows, but its layout is its own', async () => {
  const host = createTestHost();
  const { ui } = await open({}, {}, { host });
  const { ui: popout } = await open({}, {}, { host, isPopout: true });
  popout.noteEmoji('tea');
  popout.setTasksPeekOn(false);
  popout.setInfoPaneWidth(600);
  popout.setInfoPaneTab('a', 'media');
  popout.noteNextStepCount('a', 2);
  ui.noteEmoji('cake');
  await vi.waitFor(() =>
    expect([ui.emojiRecents.get().toSorted(), ui.isTasksPeekOn.get()]).toEqual([['cake', 'tea'], false]),
  );
  expect(ui.infoPaneLayout.get().width).toBe(320);
  expect([ui.infoPaneTabs.get().size, ui.nextStepCounts.get().size]).toEqual([0, 0]);
  expect([popout.infoPaneLayout.get().width, popout.infoPaneTabs.get().get('a')]).toEqual([600, 'media']);
});

test('an info pane that covers the chat starts closed, and doesn’t change the remembered state', async () => {
  const { ui } = await open();
  const isOpen = () => ui.infoPaneLayout.get().isOpen;
  ui.setInfoPaneOpen(true);
  ui.placeInfoPane(true);
  expect(isOpen()).toBe(false);
  ui.revealInfoPane();
  expect(isOpen()).toBe(true);
  ui.setInfoPaneOpen(false);
  ui.placeInfoPane(false);
  expect(isOpen()).toBe(true);

  // Somebody is writing in it while the window changes its width, there and back.
  ui.placeInfoPane(true, true);
  expect(isOpen()).toBe(true);
  ui.setInfoPaneOpen(false);
  ui.placeInfoPane(true, true);
  expect(isOpen()).toBe(false);
});

test('pins that only this computer had are added to the box’s once', async () => {
  const { ui, remote, load } = await open({ [ACCOUNT]: envelope(1, { pinnedAgentIds: ['here'] }) });
  remote.box = ['there'];
  await load();
  expect(remote.box).toEqual(['there', 'here']);
  remote.box = ['there'];
  await load();
  expect(ui.pinnedAgents.get()).toEqual(['there']);
});

test('a pin removed while the box was away stays removed after a restart, and the box is told', async () => {
  const host = createTestHost();
  const before = await open({}, {}, { host });
  before.remote.box = ['a', 'b'];
  await before.load();
  before.box.set.mockResolvedValue(null);
  before.ui.setPinnedAgent('a', false);
  await before.settle();
  before.ui.dispose();

  const { ui, remote, load } = await open({}, {}, { host });
  remote.box = ['a', 'b'];
  await load();
  expect([ui.pinnedAgents.get(), remote.box]).toEqual([['b'], ['b']]);
});

test.each(['before the first list is read', 'while the box is out of reach', 'before news of theirs'])(
  'a pin set %s removes none that another device has set since',
  async (when) => {
    const kept = { pinnedAgentIds: ['old'], hasJoinedCachedPins: true };
    const { ui, box, remote, load, settle } = await open({ [ACCOUNT]: envelope(1, kept) });
    if (!when.endsWith('is read')) {
      remote.box = ['old'];
      await load();
    }
    if (when.startsWith('while')) box.set.mockResolvedValueOnce(null);
    ui.setPinnedAgent('mine', true);
    remote.box = ['old', 'theirs'];
    await settle();
    await load();
    expect([remote.box, ui.pinnedAgents.get()]).toEqual([1, 2].map(() => ['old', 'theirs', 'mine']));
  },
);

test('a pin that is sent late to a box without a list takes the backend’s pins along', async () => {
  const { ui, box, remote, load, settle } = await open();
  remote.server = ['old'];
  await load();
  box.set.mockResolvedValueOnce(null);
  ui.setPinnedAgent('mine', true);
  await settle();
  await load();
  expect([remote.box, ui.pinnedAgents.get()]).toEqual([1, 2].map(() => ['old', 'mine']));
});

test('a pin isn’t undone by an overtaken answer or an older read', async () => {
  const { ui, box, settle } = await open();
  const [read, first, second] = [1, 2, 3].map(() => Promise.withResolvers<Pins>());
  box.get.mockReturnValueOnce(read!.promise);
  box.set.mockReturnValueOnce(first!.promise).mockReturnValueOnce(second!.promise);
  ui.loadPinnedAgentsFromBox();
  ui.setPinnedAgent('a', true);
  await settle();
  ui.setPinnedAgent('b', true);
  first!.resolve(['a']);
  await settle();
  expect(ui.pinnedAgents.get()).toEqual(['a', 'b']);
  second!.resolve(['a', 'b']);
  await settle();
  read!.resolve([]);
  await settle();
  expect(ui.pinnedAgents.get()).toEqual(['a', 'b']);
});

test('quick changes reach the box in their order, and none of them the next account', async () => {
  const { ui, box, settle } = await open();
  const answers = [1, 2].map(() => Promise.withResolvers<Pins>());
  for (const { promise } of answers) box.set.mockReturnValueOnce(promise);
  const sent = () => box.set.mock.calls.map(([ids]) => ids.join());
  for (const id of ['a', 'b', 'c']) {
    ui.setPinnedAgent(id, true);
    await settle();
  }
  expect(sent()).toEqual(['a']);
  answers[0]!.reject(new Error('No.'));
  await settle();
  expect([sent(), ui.pinRefusal.snapshots.get()]).toEqual([['a', 'a,b,c'], null]);

  ui.setPinnedAgent('c', false);
  ui.resetAgentRefs();
  await ui.restore('bo');
  answers[1]!.resolve(['a', 'b', 'c']);
  await settle();
  expect([sent(), ui.pinnedAgents.get()]).toEqual([['a', 'a,b,c'], []]);
});

test('a change that is taken back before the box has answered is taken back there, too', async () => {
  const { ui, box, remote, load, settle } = await open();
  remote.box = ['a', 'b'];
  await load();
  const changeTwice = async (change: () => void, back: () => void) => {
    const answer = Promise.withResolvers<void>();
    box.set.mockImplementationOnce(async (ids) => {
      remote.box = ids;
      await answer.promise;
      return ids;
    });
    change();
    await settle();
    back();
    answer.resolve();
    await settle();
    expect(ui.pinnedAgents.get()).toEqual(remote.box);
    return remote.box;
  };
  const order = (...ids: string[]) => ui.reorderPinnedAgents(ids);
  expect(
    await changeTwice(
      () => order('b', 'a'),
      () => order('a', 'b'),
    ),
  ).toEqual(['a', 'b']);
  remote.box = ['a', 'b', 'theirs'];
  const pin = (isPinned: boolean) => () => ui.setPinnedAgent('a', isPinned);
  expect(await changeTwice(pin(false), pin(true))).toEqual(['b', 'theirs', 'a']);
});

test('a change that didn’t reach the box is sent later; one that it refuses is taken back and told', async () => {
  const { ui, box, remote, clock, load, settle } = await open();
  remote.box = ['a'];
  await load();
  box.set.mockResolvedValueOnce(null);
  ui.setPinnedAgent('a', false);
  await clock.advance(2_000);
  expect([remote.box, ui.pinnedAgents.get(), clock.pendingMs()]).toEqual([[], [], []]);

  box.set.mockRejectedValueOnce(new Error('No.'));
  ui.setPinnedAgent('b', true);
  await settle();
  expect(ui.pinnedAgents.get()).toEqual([]);
  expect(ui.pinRefusal.snapshots.get()).not.toBeNull();
});

test('without the box the backend’s pins show, and an answer for the last account changes nothing', async () => {
  const { ui, box, remote, load, settle } = await open();
  remote.server = ['s'];
  box.get.mockRejectedValueOnce(new Error('asleep'));
  await load();
  expect(ui.pinnedAgents.get()).toEqual(['s']);

  const answer = Promise.withResolvers<Pins>();
  box.set.mockReturnValueOnce(answer.promise);
  ui.setPinnedAgent('a', true);
  ui.resetAgentRefs();
  await ui.restore('bo');
  answer.resolve(['s', 'a']);
  await settle();
  expect(ui.pinnedAgents.get()).toEqual([]);
});

test('pins that a sleeping box couldn’t give are asked for again once it wakes, and not before', async () => {
  const host = createTestHost();
  const ask = vi.fn(() => {
    throw new Error('asleep');
  });
  host.handlers.getHostPinnedAgents = ask;
  const { client, clock } = await openTestClient(host, createManualClock());
  await vi.waitUntil(() => client.roster.snapshots.get().hasCompleteRoster);
  const { tell } = host.coordinatorOf('ada');
  tell('gateway-stream', { isLive: false, isAsleep: true });
  await vi.waitUntil(() => client.connection.snapshots.get().isBoxAsleep);
  const asked = ask.mock.calls.length;
  expect(asked).toBeGreaterThan(0);
  await clock.advance(MINUTE_MS);
  await clock.advance(MINUTE_MS);
  expect(ask).toHaveBeenCalledTimes(asked);
  tell('gateway-stream', { isLive: true });
  await vi.waitUntil(() => ask.mock.calls.length > asked);
});
