import { expect, test, vi } from 'vitest';
import type { SystemWindow } from './systemWindow.ts';
import { bringBack, keepFrameless, keepFromMinimizing, listOnTaskbar, putAway } from './windowWishes.ts';

const FRAMED = [2, 0, 1, 0, 0];

test.each([
  { isComing: true, standsFirst: false },
  { isComing: false, standsFirst: true },
])('a frame that the browser asks for is removed again, and stays at first: $standsFirst', async (row) => {
  vi.useFakeTimers();
  let hints: unknown = FRAMED;
  let isCut = false;
  let tell = () => {};
  const connection = { ask: async () => Buffer.alloc(32, 1), tell: () => void (isCut = false) };
  const properties = {
    read: async () => hints,
    // XFCE doesn't take the frame off a window that is cut to a shape.
    async write(_id: number, _name: string, _type: string, next: unknown) {
      if (!isCut) hints = next;
    },
    onChanged: (_id: number, _name: string, fn: () => void) => ((tell = fn), () => {}),
  };
  await keepFrameless({ id: 7, connection, properties } as unknown as SystemWindow, row);
  expect(hints).not.toBe(FRAMED);
  hints = FRAMED;
  isCut = !row.isComing;
  tell();
  await vi.advanceTimersByTimeAsync(100);
  expect(hints === FRAMED).toBe(row.standsFirst);
  await vi.advanceTimersByTimeAsync(400);
  expect(hints).not.toBe(FRAMED);
  vi.useRealTimers();
});

test('a window still can’t be minimized, and keeps its frame, after the browser rewrites its hints', async () => {
  let hints: readonly number[] = FRAMED;
  let tell = () => {};
  const properties = {
    read: async () => hints,
    write: async (_id: number, _name: string, _type: string, next: number[]) => void (hints = next),
    onChanged: (_id: number, _name: string, fn: () => void) => ((tell = fn), () => {}),
  };
  await keepFromMinimizing({ id: 7, properties } as unknown as SystemWindow, { isResizable: false });
  // Flags for functions and decorations; it may be moved and closed.
  expect(hints).toEqual([3, 36, 1, 0, 0]);
  hints = FRAMED;
  tell();
  await vi.waitFor(() => expect(hints).toEqual([3, 36, 1, 0, 0]));
});

/** A window, the lists that it has left, and what has happened to it. */
function desktopOfOne({
  manager,
  minimizesUnlisted = true,
}: {
  manager: string;
  minimizesUnlisted?: boolean;
}) {
  const left = new Set<unknown>();
  const is = { minimized: false, listedAgain: false };
  const tell = vi.fn<(packet: Buffer) => void>();
  const mayMinimize = () => minimizesUnlisted || left.size === 0;
  const properties = {
    async askWindowManager(_id: number, name: string, [change, state]: unknown[]) {
      if (name === 'WM_CHANGE_STATE') is.minimized = mayMinimize();
      else if (change === 1) left.add(state);
      else if (left.delete(state)) is.listedAgain = true;
    },
    async lists(_id: number, name: string, value: string) {
      if (name === '_NET_SUPPORTED') return manager !== 'i3';
      return name === '_NET_WM_STATE' ? left.has(value) : mayMinimize();
    },
    read: async (_id: number, name: string) => (name === '_NET_SUPPORTING_WM_CHECK' ? [1] : []),
    readText: async (_id: number, name: string) => (name === '_NET_WM_NAME' ? manager : ''),
  };
  const window = { id: 7, connection: { root: 1, tell }, properties } as unknown as SystemWindow;
  return { left, is, tell, window };
}

test.each([
  [
    'GNOME, which minimizes only what is on its lists',
    { manager: 'GNOME Shell', minimizesUnlisted: false },
    true,
  ],
  ['Plasma, where its entry would flash', { manager: 'KWin' }, false],
])('a window that is on no taskbar list is minimized on %s', async (_, traits, listedAgain) => {
  const { left, is, window } = desktopOfOne(traits);
  await listOnTaskbar(window, false);
  await putAway(window);
  expect(is).toEqual({ minimized: true, listedAgain });
  expect(left.size).toBe(2);
});

test.each([
  ['KWin', 2],
  // Its taskbar would double the entry.
  ['Xfwm4', 0],
])('minimizing a window under %s takes it off %s lists', async (manager, listsLeft) => {
  const { left, is, window } = desktopOfOne({ manager });
  await putAway(window);
  expect(is.minimized).toBe(true);
  expect(left.size).toBe(listsLeft);
});

test('where windows can’t be minimized, they are unmapped to hide them, and mapped to show them', async () => {
  const { tell, window } = desktopOfOne({ manager: 'i3' });
  await putAway(window);
  await bringBack(window, { isListed: true });
  const [UNMAP, MAP] = [10, 8];
  expect(tell.mock.calls.map(([packet]) => packet[0])).toEqual([UNMAP, MAP]);
});
