import { expect, test, vi } from 'vitest';
import { createRuntimeDouble } from '../../desktop-runtime/double/runtimeDouble.ts';
import { createManualClock } from '../../foundation/timing/testing/manualClock.ts';
import { restoreWindowBounds } from './restoreBounds.ts';
import { attachWindowStateEvents } from './windowStateEvents.ts';
import { createWindowStateFile } from './windowStateFile.ts';

const rect = (x: number, y: number, width: number, height: number) => ({ x, y, width, height });
const screen = rect(0, 0, 1600, 1000);

test.each([
  ['a window that fits stays', rect(10, 20, 800, 600), [screen], rect(10, 20, 800, 600)],
  ['99 pixels are too little to find it by', rect(1501, 0, 800, 600), [screen], null],
  ['100 are enough, and it moves inside', rect(1500, 0, 800, 600), [screen], rect(800, 0, 800, 600)],
  [
    'one that is too small grows, and moves inside',
    rect(1400, 900, 200, 200),
    [screen],
    rect(1120, 600, 480, 400),
  ],
  ['one that is too large shrinks', rect(-50, -50, 3000, 2000), [screen], screen],
  [
    'of two equal displays the first wins',
    rect(-400, 0, 800, 600),
    [rect(-1600, 0, 1600, 1000), screen],
    rect(-800, 0, 800, 600),
  ],
  ['a tiny display takes none', rect(0, 0, 800, 600), [rect(0, 0, 479, 1000)], null],
])('%s', (_, normalBounds, workAreas, bounds) => {
  const placement = restoreWindowBounds({ version: 1, normalBounds, isMaximized: true }, workAreas);
  expect(placement).toEqual({ bounds, maximize: true });
});

function openFile(text: string | null = null) {
  const clock = createManualClock();
  const reportFailure = vi.fn();
  const disk = { text };
  const file = createWindowStateFile({
    readTextFile: () => disk.text,
    writeTextFile: (next) => void (disk.text = next),
    reportFailure,
    clock,
  });
  return { clock, disk, file, reportFailure };
}

test('the place of a window is known at the next start, also when it closes maximized', async () => {
  const { clock, disk, file } = openFile();
  const { runtime, settled } = createRuntimeDouble();
  const window = runtime.windows.open({ title: 'Main', content: rect(100, 100, 800, 600), page: {} });
  await settled();
  attachWindowStateEvents(window, file);
  window.setContent(rect(200, 200, 700, 500));
  window.maximize();
  await settled();
  expect(disk.text).toBeNull();
  await clock.advance(300);
  const expected = { version: 1, normalBounds: rect(200, 200, 700, 500), isMaximized: true };
  expect(file.load()).toEqual(expected);

  window.unmaximize();
  window.destroy();
  await settled();
  expect(file.load()).toEqual({ ...expected, isMaximized: false });
});

test.each([
  [
    'of another version',
    '{"version":2,"normalBounds":{"x":0,"y":0,"width":9,"height":9},"isMaximized":true}',
  ],
  ['that lacks a field', '{"version":1,"normalBounds":{"x":0,"y":0,"width":9,"height":9}}'],
])('a state %s counts as none', (_, text) => {
  const { file, reportFailure } = openFile(text);
  expect(file.load()).toBeNull();
  expect(reportFailure).toHaveBeenCalledWith('parse', new Error('schema validation failed'));
});

test('a window that was maximized before anybody watched it keeps its other size', async () => {
  const { file } = openFile();
  const { runtime, settled } = createRuntimeDouble();
  const window = runtime.windows.open({ title: 'Main', content: rect(100, 100, 800, 600), page: {} });
  await settled();
  const { normal } = window.state;
  window.maximize();
  await settled();
  attachWindowStateEvents(window, file);
  window.destroy();
  await settled();
  expect(file.load()).toEqual({ version: 1, normalBounds: normal, isMaximized: true });
});
