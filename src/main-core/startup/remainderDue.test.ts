import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { createRuntimeDouble } from '../../desktop-runtime/double/runtimeDouble.ts';
import { createManualClock } from '../../foundation/timing/testing/manualClock.ts';
import { watchRendererReadiness } from './mainWindowLoads.ts';
import { createRemainderDue } from './remainderDue.ts';
import { readStartupAssets } from './startupAssets.ts';

const origin = 'https://app.tamb.invalid/';
const startupAssets = ['assets/main.js', 'assets/main.css'];

function open() {
  const { runtime, page, settled } = createRuntimeDouble();
  const window = runtime.windows.open({ title: 'Main', content: { width: 800, height: 600 }, page: {} });
  const clock = createManualClock();
  let answer: string | null = null;
  void createRemainderDue({
    window: watchRendererReadiness(window),
    app: { onceBeforeQuit: (fn) => runtime.life.onQuitBegan(fn) },
    startupAssets,
    clock,
  }).then((result) => (answer = result));
  const after = async () => {
    await settled();
    await clock.advance(0);
    return answer;
  };
  return { runtime, window, hands: page(window.page), settled, after };
}
type Opened = ReturnType<typeof open>;

test.each<[string, (start: Opened) => void, string | null]>([
  [
    'all first files have come',
    ({ hands }) => startupAssets.forEach((name) => hands.finishResponse(origin + name)),
    'due',
  ],
  [
    'one file is missing, though another came twice',
    ({ hands }) =>
      ['assets/main.js', 'assets/main.js', 'assets/other-assets/main.css.map', 'x-assets/main.css'].forEach(
        (name) => hands.finishResponse(origin + name),
      ),
    null,
  ],
  ['the document has loaded', ({ window }) => void window.page.load(origin), 'due'],
  ['the page has died', ({ hands }) => hands.crash(), 'due'],
  ['the window has closed', ({ window }) => window.destroy(), 'due'],
  ['the load was given up', ({ hands, window }) => (hands.failWith(-3), void window.page.load(origin)), null],
  [
    'the load has failed',
    ({ hands, window }) => (hands.failWith(-105), void window.page.load(origin)),
    'due',
  ],
  ['only a frame has failed', ({ hands }) => hands.failFrame('https://a.example', -105), null],
  ['the app quits', ({ runtime }) => runtime.life.quit(), 'quitting'],
])('whether the second stage is due when %s', async (_, happen, expected) => {
  const start = open();
  happen(start);
  expect(await start.after()).toBe(expected);
});

test('a quit just before the second stage begins still stops it', async () => {
  const start = open();
  start.hands.crash();
  await start.settled();
  start.runtime.life.quit();
  expect(await start.after()).toBe('quitting');
});

test('startup assets are those of the document and its own dynamic imports, but none that a view may load', () => {
  const folder = mkdtempSync(join(tmpdir(), 'pages-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  mkdirSync(join(folder, '.vite'));
  const manifest = {
    'main/index.html': {
      file: 'main.js',
      css: ['main.css'],
      imports: ['_kit.js'],
      dynamicImports: ['app.tsx'],
    },
    '_kit.js': { file: 'kit.js', dynamicImports: ['rare.tsx'] },
    'app.tsx': { file: 'app.js', css: ['app.css'], imports: ['_kit.js'], dynamicImports: ['view.tsx'] },
    'view.tsx': { file: 'view.js' },
    'rare.tsx': { file: 'rare.js' },
  };
  writeFileSync(join(folder, '.vite/manifest.json'), JSON.stringify(manifest));
  const assets = readStartupAssets(folder, 'main/index.html');
  expect(assets.sort()).toEqual(['app.css', 'app.js', 'kit.js', 'main.css', 'main.js']);
  expect(readStartupAssets(join(folder, 'nowhere'), 'main/index.html')).toEqual([]);
});
