import { expect, test, vi } from 'vitest';
import { rpcString } from '../../../../foundation/validate/rpcValidator.ts';
import type { TilesetRouteOptions } from '../catalog/tilesetOption.ts';
import type { NavigationOptions } from '../createNavigationRuntime.ts';
import { declareEntrypoint } from '../declareEntrypoint.ts';
import type { EntrypointLink } from '../entrypointLink.ts';
import { declareSurfaces, type SurfaceDeclaration } from '../surfaces.ts';
import { navigationOf } from '../testing/navigationOf.ts';
import { createTilesets } from './createTilesets.ts';
import type { PaneNode } from './paneTree.ts';
import { tilesetParams } from './tilesetParams.ts';

/** A window whose board shows tabs. Pages are named by one letter. */
function boardOf(
  options: TilesetRouteOptions = {},
  loader?: (link: EntrypointLink<string>) => Promise<void>,
) {
  const board = declareEntrypoint({ tileset: options, params: tilesetParams });
  const pages = declareEntrypoint({ tileset: true, params: rpcString(), ...(loader && { loader }) });
  const navigation = navigationOf(
    { 'board/views/workspace': board, 'page/views/workspace': pages },
    { navigation: { createTilesets } },
  );
  const { actions } = navigation;
  const tilesets = navigation.tilesets!;
  const page = (name: string) => pages.link(name);
  const id = (number: number) => tilesets.idOf(board.link({ tileset: number }))!;
  /** Such as `ab* c*`: two panes, with their active tabs. */
  const tabs = (number = 0) => {
    const row = tilesets.reader.row(id(number)).get();
    return row && outline(row.layout.panes);
  };
  const start = async (names: string, number = 0) => {
    const [first = '', ...others] = names;
    tilesets.createTilesetAt(board.link({ tileset: number }), page(first));
    await vi.waitFor(() => expect(navigation.shown()).toBe(id(number)));
    for (const name of others) await actions.open(page(name));
  };
  const close = (index: number, number = 0) =>
    tilesets.closeTab({ tilesetId: id(number), paneId: 'p1', index });
  return { ...navigation, tilesets, board, page, id, tabs, start, close };
}

const outline = (node: PaneNode): string =>
  node.kind === 'split'
    ? node.children.map(outline).join(' ')
    : node.tabs.map(({ params }, at) => `${params as string}${at === node.active ? '*' : ''}`).join('');

test('views open as tabs while a board is shown', async () => {
  const { start, tabs, actions, page, shown, id } = boardOf();
  await actions.open(page('a'));
  expect(shown()).toBe('workspace:page?"a"');
  await start('ab');
  expect([tabs(), shown()]).toEqual(['ab*', id(0)]);
  const steps: [Parameters<typeof actions.open>, string][] = [
    [[page('c'), { activate: false, index: 0 }], 'cab*'],
    [[page('x'), { preview: 'look' }], 'cabx*'],
    [[page('y'), { preview: 'look' }], 'caby*'],
    [[page('y')], 'caby*'],
    [[page('z'), { preview: 'look' }], 'cabyz*'],
    [[page('d'), { pane: 'replace' }], 'cabyd*'],
    [[page('e'), { disposition: 'side' }], 'cabyd* e*'],
    [[page('a'), { reveal: 'existing' }], 'ca*byd e*'],
  ];
  for (const [given, after] of steps) {
    await actions.open(...given);
    expect(tabs()).toBe(after);
  }
});

test('going back leads through the tabs, including those that were closed or replaced', async () => {
  const { start, tabs, actions, page, close, shown } = boardOf();
  await start('abc');
  await actions.open(page('x'), { preview: 'look' });
  await actions.open(page('y'), { preview: 'look' });
  const seen: (string | null)[] = [];
  for (let step = 0; step < 3; step++) {
    await actions.back();
    seen.push(tabs());
  }
  expect(seen).toEqual(['abcx*', 'abc*x', 'ab*cx']);
  close(0);
  await actions.back();
  expect(tabs()).toContain('a');
  while (await actions.back());
  expect(shown()).toBe('');
  await actions.forward();
  expect(shown()).toContain('board');
});

test('a board closes with its last tab, and closed tabs can be reopened', async () => {
  const { start, tabs, close, tilesets, shown, id } = boardOf({ reopen: { max: 2 } });
  await start('abcd');
  for (const index of [0, 0, 0]) close(index);
  expect([tabs(), tilesets.reader.closed.get().map(({ tab }) => tab.params)]).toEqual(['d*', ['b', 'c']]);
  close(0);
  expect([tabs(), shown()]).toEqual([null, '']);
  expect(tilesets.reopenClosedTab({ tilesets: [id(0)] })).toBe(true);
  await vi.waitFor(() => expect(shown()).toBe(id(0)));
  expect([tabs(), tilesets.reopenClosedTab(), tabs(), tilesets.reopenClosedTab()]).toEqual([
    'd*',
    true,
    'c*d',
    false,
  ]);
});

test('closing a tab activates the one used before it, even if that never had the focus', async () => {
  const { start, tabs, close, tilesets, actions, page, id } = boardOf({ close: 'recent' });
  await start('abcd');
  close(3);
  await actions.open(page('e'), { disposition: 'side' });
  expect(tabs()).toBe('abc* e*');
  tilesets.activateTab({ tilesetId: id(0), paneId: 'p1', index: 0 });
  tilesets.moveTab(id(0), { from: { paneId: 'p1', index: 0 }, to: 'p2' });
  expect(tabs()).toBe('b*c ea*');
  tilesets.activateTab({ tilesetId: id(0), paneId: 'p1', index: 0 });
  await actions.open(page('x'));
  expect(tabs()).toBe('bx*c ea*');
  close(1);
  expect(tabs()).toBe('b*c ea*');
});

test('boards beyond the limit close, the longest unseen first', async () => {
  const { start, tilesets, id, actions, board } = boardOf({ maxRows: 2 });
  await start('a', 1);
  await start('b', 2);
  await actions.open(board.link({ tileset: 1 }));
  await start('c', 3);
  expect(tilesets.reader.index.get()).toEqual([id(1), id(3)]);
});

test('the open view becomes a board’s first tab when another opens beside it', async () => {
  const { actions, page, tabs, shown, id, tilesets } = boardOf();
  await actions.open(page('a'));
  await actions.open(page('b'), { pane: 'new', side: 'left' });
  await vi.waitFor(() => expect(shown()).toBe(id(1)));
  expect(tabs(1)).toBe('b* a*');
  const place = { tilesetId: id(1), paneId: 'p1' };
  expect(tilesets.splitPane({ ...place, move: { paneId: 'p1', index: 0 } })).toBe(false);
  await actions.open(page('c'));
  expect(
    tilesets.splitPane({ ...place, paneId: 'p2', side: 'bottom', move: { paneId: 'p2', index: 0 } }),
  ).toBe(true);
  expect(tabs(1)).toBe('c* b* a*');
});

test('a tab waits for its loader, says when that fails, and can try again', async () => {
  const loader = vi.fn(async ({ params }: EntrypointLink<string>) => {
    if (params === 'b' && loader.mock.calls.length < 3) throw new Error('not now');
  });
  const { start, page, tilesets, errors, tabs } = boardOf({}, loader);
  await start('ab');
  await expect(tilesets.loads.promiseOf(page('b'))).rejects.toThrow('not now');
  expect([tabs(), errors]).toEqual(['ab*', ['page preload: not now']]);
  tilesets.loads.retry(page('b'));
  await expect(tilesets.loads.promiseOf(page('b'))).resolves.toBe(undefined);
});

test('boards are restored at the next start, without damaged ones', async () => {
  const before = boardOf();
  await before.start('abc');
  await before.actions.open(before.page('d'), { disposition: 'side' });
  const saved = JSON.parse(JSON.stringify(before.actions.saved())) as { tilesets: object[] };
  const damaged = { ...saved.tilesets[0], panes: { kind: 'pane', id: 'p1', tabs: [4] } };
  const later = boardOf();
  await later.actions.restore({ ...saved, tilesets: [damaged, null, saved.tilesets[0], saved.tilesets[0]] });
  expect([later.tabs(), later.shown()]).toEqual(['abc* d*', later.id(0)]);
  await later.actions.back();
  expect(later.tabs()).toBe('abc* d*');
  await later.actions.back();
  expect(later.tabs()).toBe('ab*c d*');
});

test('a tab whose link changes keeps its place, also in the history', async () => {
  const { start, tilesets, page, tabs, actions } = boardOf();
  await start('abc');
  tilesets.retargetTabs(page('b'), page('x'));
  expect(tabs()).toBe('axc*');
  await actions.back();
  expect(tabs()).toBe('ax*c');
});

test('a surface that follows another one keeps separate tabs for each of its views', async () => {
  const chat = declareEntrypoint({ params: rpcString() });
  const side = declareEntrypoint({ tileset: { rows: 'per-key', reopen: { max: 1 } }, params: tilesetParams });
  const file = declareEntrypoint({ tileset: true, params: rpcString() });
  const folders = { 'chat/views/workspace': chat, 'side/views/aside': side, 'file/views/aside': file };
  const kinds = { workspace: 'single', aside: 'single' } as const;
  const open = (surfaces: SurfaceDeclaration, navigation?: NavigationOptions) =>
    navigationOf(folders, { surfaces, navigation: { createTilesets, ...navigation } });
  expect(() => open(declareSurfaces(kinds))).toThrow('follows no slot');

  const surfaces = declareSurfaces(kinds, { follow: { aside: 'workspace' } });
  const follow = { aside: (link: EntrypointLink | null) => (link?.params as string | undefined) ?? null };
  const { actions, shown, ...navigation } = open(surfaces, { follow });
  const tilesets = navigation.tilesets!;
  const tabs = () =>
    tilesets.reader.index
      .get()
      .map((id) => tilesets.reader.row(id).get()!.layout)
      .map(({ key, panes }) => `${key}: ${outline(panes)}`);
  const openIn = async (key: string, names: string) => {
    await actions.open(chat.link(key));
    for (const name of names) await actions.open(file.link(name));
    await vi.waitFor(() => expect(shown('aside')).toContain('side'));
  };
  await openIn('draft', 'ab');
  const first = shown('aside');
  await openIn('old', 'bc');
  expect([tabs(), shown('aside') === first]).toEqual([['draft: ab*', 'old: bc*'], false]);
  await actions.open(chat.link('draft'));
  expect(shown('aside')).toBe(first);

  tilesets.changeFollowKey('aside', { from: 'draft', to: 'saved' });
  expect(tabs()).toEqual(['saved: ab*', 'old: bc*']);
  tilesets.changeFollowKey('aside', { from: 'saved', to: 'old' });
  expect([tabs(), shown('aside') === first]).toEqual([['old: b*ca'], false]);
});
