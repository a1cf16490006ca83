import { expect, test } from 'vitest';
import { createRuntimeDouble } from '../../../desktop-runtime/double/runtimeDouble.ts';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import { createWindowStateFile } from '../../../main-core/windows/windowStateFile.ts';
import { attachPopoutStateEvents, attachWindowStateEvents } from './windowStateEvents.ts';

const rect = (x: number, y: number, width: number, height: number) => ({ x, y, width, height });

function openFile() {
  const clock = createManualClock();
  const disk: { text: string | null } = { text: null };
  const file = createWindowStateFile({
    readTextFile: () => disk.text,
    writeTextFile: (next) => void (disk.text = next),
    reportFailure() {},
    clock,
  });
  return { clock, disk, file };
}

test('a window’s place is saved for the next start, also while it is maximized', async () => {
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

test('a window that was maximized before it was watched keeps its normal size', async () => {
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

test('quitting with a chat’s own window open keeps the main window’s saved place', async () => {
  const { file } = openFile();
  const { runtime, settled } = createRuntimeDouble();
  const open = (content: ReturnType<typeof rect>) =>
    runtime.windows.open({ title: 'Window', content, page: {} });
  const [main, popout] = [open(rect(100, 100, 800, 600)), open(rect(900, 100, 520, 720))];
  await settled();
  let isQuitting = false;
  attachWindowStateEvents(main, file);
  attachPopoutStateEvents(popout, file, () => isQuitting);
  popout.setContent(rect(800, 100, 520, 720));
  await settled();
  isQuitting = true;
  for (const window of [main, popout]) window.destroy();
  await settled();
  expect(file.load()?.normalBounds).toEqual(rect(100, 100, 800, 600));
});
