import { expect, test, vi } from 'vitest';
import { createManualClock } from '../../foundation/timing/testing/manualClock.ts';
import { restoreWindowBounds } from './restoreBounds.ts';
import { firstWindowSize } from './windowSize.ts';
import { createWindowStateFile } from './windowStateFile.ts';

const rect = (x: number, y: number, width: number, height: number) => ({ x, y, width, height });
const screen = rect(0, 0, 1600, 1000);

test.each([
  ['a window that fits stays', rect(10, 20, 800, 600), [screen], rect(10, 20, 800, 600)],
  ['a window with 99 pixels seen is placed anew', rect(1501, 0, 800, 600), [screen], null],
  ['a window with 100 pixels seen moves inside', rect(1500, 0, 800, 600), [screen], rect(800, 0, 800, 600)],
  [
    'a window that is too small grows, and moves inside',
    rect(1400, 900, 200, 200),
    [screen],
    rect(1120, 600, 480, 400),
  ],
  [
    'a window that is too large shrinks, with room for its title bar',
    rect(-50, -50, 3000, 2000),
    [screen],
    rect(0, 0, 1600, 960),
  ],
  [
    'of two equal displays the first wins',
    rect(-400, 0, 800, 600),
    [rect(-1600, 0, 1600, 1000), screen],
    rect(-800, 0, 800, 600),
  ],
  ['a tiny display takes no window', rect(0, 0, 800, 600), [rect(0, 0, 479, 1000)], null],
])('%s', (_, normalBounds, workAreas, bounds) => {
  const placement = restoreWindowBounds({ version: 1, normalBounds, isMaximized: true }, workAreas);
  expect(placement).toEqual({ bounds, maximize: true });
});

test('the first window fits onto a laptop’s screen, title bar and all', () => {
  expect(firstWindowSize(rect(0, 0, 1366, 728))).toEqual({ width: 1280, height: 688 });
});

test.each([
  [
    'of another version',
    '{"version":2,"normalBounds":{"x":0,"y":0,"width":9,"height":9},"isMaximized":true}',
  ],
  ['that lacks a field', '{"version":1,"normalBounds":{"x":0,"y":0,"width":9,"height":9}}'],
])('a window state %s is ignored', (_, text) => {
  const reportFailure = vi.fn();
  const file = createWindowStateFile({
    readTextFile: () => text,
    writeTextFile() {},
    reportFailure,
    clock: createManualClock(),
  });
  expect(file.load()).toBeNull();
  expect(reportFailure).toHaveBeenCalledWith('parse', new Error('schema validation failed'));
});
