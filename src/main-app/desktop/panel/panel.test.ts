import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import type { SubmittedPrompt } from '../../../contracts/host/desktopMount.ts';
import type { Rect } from '../../../desktop-runtime/contract/values.ts';
import type { AppWindow } from '../../../desktop-runtime/contract/windows.ts';
import { createRuntimeDouble } from '../../../desktop-runtime/double/runtimeDouble.ts';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import { createDesktopMountPanel, type DesktopMountPanelDeps, type PanelShown } from './mountPanel.ts';
import { createPanelDrafts } from './panelDrafts.ts';
import { createPanelGeometry } from './panelGeometry.ts';
import { placeMark, planMenu } from './panelPlace.ts';
import { createPanelPositionStore } from './savedPanelPlace.ts';
import { createPromptHandOff } from './promptHandOff.ts';

const left = { x: 0, y: 30, width: 1000, height: 770 };
const right = { x: 1000, y: 0, width: 1000, height: 800 };

test.each([
  ['where it was put', { x: 300, y: 400 }, [left], { x: 300, y: 400, side: 'right' }],
  ['in a corner, opening inwards', { x: 1990, y: 790 }, [left, right], { x: 1944, y: 744, side: 'left' }],
  ['below the strip of the desktop', { x: 5, y: 0 }, [left], { x: 5, y: 30, side: 'right' }],
  [
    'on the nearest screen, when its own is gone',
    { x: 1900, y: 200 },
    [left],
    { x: 944, y: 200, side: 'left' },
  ],
])('the mark stands %s', (_, wanted, areas, { side, ...at }) => {
  expect(placeMark(wanted, areas)).toMatchObject({ ...at, layout: { composerSide: side } });
});

test.each([
  // There is as much room above as below.
  [{ x: 10, y: 372 }, { heightPx: 900 }, { side: 'above', maxHeightPx: 358 }],
  [{ x: 10, y: 114 }, { heightPx: 90 }, { side: 'above', maxHeightPx: 90 }],
  [{ x: 10, y: 100 }, { heightPx: 90 }, { side: 'below', maxHeightPx: 90 }],
  [
    { x: 10, y: 100 },
    { heightPx: 90, side: 'above' as const },
    { side: 'above', maxHeightPx: 86 },
  ],
  [{ x: 10, y: 100 }, { heightPx: 0 }, { side: 'above', maxHeightPx: 0 }],
  [{ x: -900, y: 100 }, { heightPx: 90 }, { side: 'above', maxHeightPx: 90 }],
])('at %j, a menu with %j opens to %j', (mark, wanted, plan) => {
  expect(planMenu(mark, [{ x: 0, y: 0, width: 800, height: 800 }], wanted)).toEqual(plan);
});

test('a drag starts where the last one left the panel, even if its window still reports an earlier place', async () => {
  const geometry = createPanelGeometry({
    screen: { workAreas: () => [left], primaryWorkArea: () => left },
    positions: { load: async () => ({ x: 500, y: 400 }), save: async () => {} },
    pointer: { resendAfterMove() {} },
    onLayoutChanged() {},
  });
  const state = { content: await geometry.load() };
  const places: Rect[] = [];
  const window = { state, setContent: (bounds: Rect) => places.push(bounds) } as unknown as AppWindow;
  const drag = async (...way: number[]) => {
    for (const x of way) geometry.move(window, { x, y: 0 });
    await geometry.endMove();
    return places.at(-1);
  };
  await drag(50, 100);
  state.content = places[0]!;
  expect(await drag(10)).toMatchObject({ x: 610, y: 400 });
  // The window manager has moved it.
  state.content = { ...state.content, x: 200, y: 300 };
  expect(await drag(10)).toMatchObject({ x: 210, y: 300 });
});

test('the panel returns with its screen, even if its window hasn’t reported yet that it had left', async () => {
  let areas = [left, right];
  const home = { x: 1944, y: 0 };
  const geometry = createPanelGeometry({
    screen: { workAreas: () => areas, primaryWorkArea: () => left },
    positions: { load: async () => home, save: async () => {} },
    pointer: { resendAfterMove() {} },
    onLayoutChanged() {},
  });
  const content = await geometry.load();
  const places: Rect[] = [];
  const window = {
    state: { content },
    setContent: (bounds: Rect) => places.push(bounds),
  } as unknown as AppWindow;
  geometry.reclamp(window);
  areas = [left];
  geometry.reclamp(window);
  areas = [left, right];
  geometry.reclamp(window);
  expect(places).toMatchObject([{ x: 944, y: 30 }, home]);
});

test('a removed Bot’s panel closes once the user stops typing, or at once if they close it', async () => {
  const clock = createManualClock();
  const { runtime, page, settled } = createRuntimeDouble();
  const bot = {
    agentId: 'juniper',
    name: 'Juniper',
    isServerHosted: true,
    markSvgDataUrl: '',
    userBubble: { fill: '', text: '' },
  };
  const shown: PanelShown = { accountSlot: 'ada', bot, photoUrl: null, bots: [bot] };
  const panel = createDesktopMountPanel({
    core: {
      runtime,
      clock,
      theme: { getWindowBackgroundColor: () => '#ffffff' },
      language: { getState: () => ({ resolved: 'en' }), onChanged: () => () => {} },
    },
    geometry: { load: async () => ({ x: 0, y: 0, width: 56, height: 56 }), layout: () => ({}) },
    pointer: { noteInput() {} },
    drafts: { load: async () => {}, readWords: () => '', readFiles: () => [] },
    mount: () => panel.show(null),
  } as unknown as DesktopMountPanelDeps);
  const open = async () => {
    panel.show(shown);
    await settled();
    const [window] = runtime.windows.all();
    page(window!.page).press({ key: 'a' });
    return window!;
  };

  await open();
  panel.show(null);
  await clock.advance(1000);
  page(runtime.windows.all()[0]!.page).press({ key: 'b' });
  await clock.advance(1000);
  await settled();
  expect(runtime.windows.all()).toHaveLength(1);
  await clock.advance(1000);
  await settled();
  expect(runtime.windows.all()).toEqual([]);

  (await open()).close();
  await settled();
  expect(runtime.windows.all()).toEqual([]);
});

const prompt = { accountSlot: 'ada', agentId: 'juniper', prompt: 'Hi', attachments: [], writtenAtMs: 1 };

test('a prompt waits for the page, and keeps its id however often it is tried', async () => {
  const clock = createManualClock();
  const brought: SubmittedPrompt[] = [];
  const handOff = createPromptHandOff({ clock, bring: (given) => brought.push(given) });

  const lost = handOff.submit(prompt).catch((error: unknown) => error);
  await clock.advance(60_000);
  expect(await lost).toBeInstanceOf(Error);
  const again = handOff.submit({ ...prompt, writtenAtMs: 2 });
  handOff.repeat();
  expect(new Set(brought.map(({ id }) => id)).size).toBe(1);
  handOff.settle(brought[0]!.id, 'stored');
  await again;

  const next = handOff.submit(prompt);
  expect(brought.at(-1)!.id).not.toBe(brought[0]!.id);
  handOff.settle(brought.at(-1)!.id, 'failed');
  await expect(next).rejects.toThrow();
});

const [ada, bob, adasOther] = [
  { accountSlot: 'ada', agentId: 'juniper' },
  { accountSlot: 'bob', agentId: 'juniper' },
  { accountSlot: 'ada', agentId: 'marlow' },
];

function draftsFolder() {
  const folder = mkdtempSync(join(tmpdir(), 'panel-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  return async () => {
    const drafts = createPanelDrafts(join(folder, 'words.json'), { captureMessage() {} });
    await drafts.load();
    return drafts;
  };
}

test('words and files stay with their account and Bot, also after a restart', async () => {
  const open = draftsFolder();
  const first = await open();
  const [map, list] = ['map', 'list'].map((name) => ({ path: `/staged/${name}`, name }));
  await Promise.all([
    first.keepWords(ada, 'Half'),
    first.keepFile(ada, map!),
    first.keepWords(ada, 'Half a thought'),
    first.keepWords(bob, 'Another'),
    first.keepWords(adasOther, 'Deleted'),
    first.keepFile(adasOther, list!),
    first.keepWords(adasOther, ''),
  ]);
  const next = await open();
  const found = [ada, bob, adasOther].map((owner) => [next.readWords(owner), next.readFiles(owner)]);
  expect(found).toEqual([
    ['Half a thought', [map]],
    ['Another', []],
    ['', [list]],
  ]);
});

test('the panel sends and removes the account’s own files only, and sends each once', async () => {
  const open = draftsFolder();
  const drafts = await open();
  const path = '/staged/1';
  await drafts.keepWords(ada, 'Look');
  await drafts.keepFile(ada, { path, name: 'a' });
  expect(drafts.takeFiles('ada', [path, '/etc/passwd'])).toBe(false);
  expect(drafts.takeFiles('ada', [path, path])).toBe(false);
  expect(drafts.takeFiles('bob', [path])).toBe(false);
  expect(await drafts.removeFile('bob', path)).toBe(false);
  expect([drafts.takeFiles('ada', [path]), drafts.takeFiles('ada', [path])]).toEqual([true, false]);
  expect(await drafts.removeFile('ada', path)).toBe(false);
  drafts.giveBack([path]);
  expect(drafts.readFiles(ada)).toHaveLength(1);

  expect(drafts.takeFiles('ada', [path])).toBe(true);
  await drafts.noteSent(ada, [path]);
  expect(drafts.takeFiles('ada', [path])).toBe(false);
  const next = await open();
  expect([next.readWords(ada), next.readFiles(ada)]).toEqual(['', []]);
});

test('the panel’s place is kept across restarts, and a failed save is reported', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'panel-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const reports: string[] = [];
  const open = (name: string) =>
    createPanelPositionStore(join(folder, name), { captureMessage: (message) => reports.push(message) });
  expect(await open('place.json').load()).toBe(null);
  await open('place.json').save({ x: 3, y: 4 });
  expect(readFileSync(join(folder, 'place.json'), 'utf8')).toBe('{"version":1,"x":3,"y":4}');
  expect(await open('place.json').load()).toEqual({ x: 3, y: 4 });
  expect(reports).toEqual([]);
  await open('missing/place.json').save({ x: 1, y: 1 });
  expect(reports).toHaveLength(1);
});
