import { nameOnDesktop } from '../../../foundation/system/nameOnDesktop.ts';
import type { Stop } from '../../../foundation/ports/listeners.ts';
import { createDelayPolicy } from '../../../foundation/timing/delay.ts';
import type { WindowOptions } from '../../contract/windows.ts';
import { request } from './packets.ts';
import type { XProperties } from './properties.ts';
import type { SystemWindow } from './systemWindow.ts';
import { uncutWindow } from './windowShape.ts';

const HAS_MINIMUM = 1 << 4;
const HAS_MAXIMUM = 1 << 5;
const HAS_DECORATIONS = 1 << 1;
const REMOVE = 0;
const ADD = 1;
const FROM_APPLICATION = 1;

const TELLS_OF_INPUT = 1;

/** Whether the window manager may give this window the focus. */
export async function hintAtInput(properties: XProperties, id: number, takesInput: boolean): Promise<void> {
  const hints = await properties.read(id, 'WM_HINTS');
  const next = Array.from({ length: 9 }, (_, index) => hints[index] ?? 0);
  next[0]! |= TELLS_OF_INPUT;
  next[1] = Number(takesInput);
  await properties.write(id, 'WM_HINTS', 'WM_HINTS', next);
}

const BARE = [HAS_DECORATIONS, 0, 0, 0, 0];

/** By then GNOME has put a frame around the window. If told earlier to take it off, GNOME loses sight of the window. */
const framing = createDelayPolicy({ name: 'tamb-window-framing', delayMs: 250 });

/**
 * The browser asks for a frame once the window has its name, and again with each change of the desktop's theme. If
 * GNOME sees one on a new window, it gives that window the focus, whatever the window says.
 */
export async function keepFrameless(
  { id, connection, properties }: Pick<SystemWindow, 'id' | 'connection' | 'properties'>,
  { isComing }: { isComing: boolean },
): Promise<Stop> {
  const strip = () => properties.write(id, '_MOTIF_WM_HINTS', '_MOTIF_WM_HINTS', BARE);
  const look = async () => {
    const [, , decorations] = await properties.read(id, '_MOTIF_WM_HINTS');
    if (decorations === 0) return;
    // XFCE takes no frame off a window that is cut. Whoever cut it hears of this, and cuts it again.
    if (!isComing) await uncutWindow({ id, connection });
    await strip();
  };
  const lookNow = () => void look().catch(() => {});
  const lookLater = () => void framing.arm(lookNow);
  const stop = properties.onChanged(id, '_MOTIF_WM_HINTS', isComing ? lookNow : lookLater);
  await strip();
  return stop;
}

const HAS_FUNCTIONS = 1 << 0;
const MAY = { resize: 1 << 1, move: 1 << 2, minimize: 1 << 3, maximize: 1 << 4, close: 1 << 5 };

/**
 * The browser rewrites these hints with each change of the desktop's theme, and then leaves out what the window may do.
 */
export async function keepFromMinimizing(
  { id, properties }: Pick<SystemWindow, 'id' | 'properties'>,
  { isResizable = true }: Pick<WindowOptions, 'isResizable'>,
): Promise<void> {
  const functions = MAY.move | MAY.close | (isResizable ? MAY.resize | MAY.maximize : 0);
  const look = async () => {
    const [flags = 0, present = 0, ...rest] = await properties.read(id, '_MOTIF_WM_HINTS');
    if (flags & HAS_FUNCTIONS && present === functions) return;
    const next = [flags | HAS_FUNCTIONS, functions, ...[0, 1, 2].map((index) => rest[index] ?? 0)];
    await properties.write(id, '_MOTIF_WM_HINTS', '_MOTIF_WM_HINTS', next);
  };
  properties.onChanged(id, '_MOTIF_WM_HINTS', () => void look().catch(() => {}));
  await look();
}

export const keepAbove = ({ id, properties }: SystemWindow, isOn: boolean): Promise<void> =>
  properties.askWindowManager(id, '_NET_WM_STATE', [
    isOn ? ADD : REMOVE,
    '_NET_WM_STATE_ABOVE',
    0,
    FROM_APPLICATION,
  ]);

/** Each request names two states at most. KWin's switcher goes by its own state alone. */
const OFF_LISTS = [
  ['_NET_WM_STATE_SKIP_TASKBAR', '_NET_WM_STATE_SKIP_PAGER'],
  ['_KDE_NET_WM_STATE_SKIP_SWITCHER', 0],
] as const;

/** Taskbars and window switchers list a minimized window too. */
export async function listOnTaskbar({ id, properties }: SystemWindow, isListed: boolean): Promise<void> {
  for (const states of OFF_LISTS)
    await properties.askWindowManager(id, '_NET_WM_STATE', [
      isListed ? REMOVE : ADD,
      ...states,
      FROM_APPLICATION,
    ]);
}

export async function isManagedBy(
  { connection, properties }: Pick<SystemWindow, 'connection' | 'properties'>,
  name: string,
): Promise<boolean> {
  const [manager] = await properties.read(connection.root, '_NET_SUPPORTING_WM_CHECK');
  return manager !== undefined && (await properties.readText(manager, '_NET_WM_NAME')) === name;
}

/** XFCE's taskbar doubles the entries of a window that comes back to it, and soon has hundreds. */
const doublesEntries = (window: SystemWindow) => isManagedBy(window, 'Xfwm4');

const ICONIC = 3;
const MAP_WINDOW = 8;
const UNMAP_WINDOW = 10;

/** Window managers that tile the screen, such as i3 and sway, can't. */
const canMinimize = ({ connection, properties }: SystemWindow) =>
  properties.lists(connection.root, '_NET_SUPPORTED', '_NET_WM_ACTION_MINIMIZE');

/**
 * Minimizes the window, then takes it off the lists. What the browser asked may reach the window manager later than
 * this, and GNOME minimizes no window that is off the lists. Elsewhere a window that is off them already stays off, or
 * its entry would flash.
 */
export async function putAway(window: SystemWindow): Promise<void> {
  const { id, connection, properties } = window;
  if (!(await canMinimize(window))) return connection.tell(request(UNMAP_WINDOW, 0, id));
  const minimize = () => properties.askWindowManager(id, 'WM_CHANGE_STATE', [ICONIC]);
  if (await doublesEntries(window)) return minimize();
  const staysOff =
    (await properties.lists(id, '_NET_WM_STATE', '_NET_WM_STATE_SKIP_TASKBAR')) &&
    (await properties.lists(id, '_NET_WM_ALLOWED_ACTIONS', '_NET_WM_ACTION_MINIMIZE'));
  if (!staysOff) await listOnTaskbar(window, true);
  await minimize();
  await listOnTaskbar(window, false);
}

/** The browser itself brings back what is minimized. */
export async function bringBack(window: SystemWindow, { isListed }: { isListed: boolean }): Promise<void> {
  const { id, connection, properties } = window;
  if (!(await canMinimize(window))) {
    // A window of this type lies above the tiles.
    if (!isListed) await properties.write(id, '_NET_WM_WINDOW_TYPE', 'ATOM', ['_NET_WM_WINDOW_TYPE_UTILITY']);
    connection.tell(request(MAP_WINDOW, 0, id));
  }
  if (isListed) await listOnTaskbar(window, true);
}

/** Asks the window manager for what the browser has no say in. */
export async function wishForWindow(window: SystemWindow, options: WindowOptions): Promise<void> {
  const { id, scale, properties } = window;
  const { content, minimum, isResizable, frame, isOnTaskbar, isAlwaysOnTop, parent } = options;
  const parentId = parent?.systemNumber() ?? null;
  const inSystemPixels = ({ width, height }: { width: number; height: number }) =>
    [width, height].map((length) => Math.round(length * scale));

  // Docks group windows by this. The browser has taken the app's name for the class, and an address for the instance.
  const [, appName = ''] = (await properties.readText(id, 'WM_CLASS')).split('\0');
  await properties.writeText(id, 'WM_CLASS', `${nameOnDesktop(appName)}\0${appName}\0`);

  const limits = isResizable === false ? content : minimum;
  if (limits) {
    // Flags, four old fields, then the smallest and the largest size.
    const hints = await properties.read(id, 'WM_NORMAL_HINTS');
    const next = Array.from({ length: 18 }, (_, index) => hints[index] ?? 0);
    next[0]! |= HAS_MINIMUM;
    next.splice(5, 2, ...inSystemPixels(limits));
    if (isResizable === false) {
      next[0]! |= HAS_MAXIMUM;
      next.splice(7, 2, ...inSystemPixels(limits));
    }
    await properties.write(id, 'WM_NORMAL_HINTS', 'WM_SIZE_HINTS', next);
  }
  if (frame === 'plain') await keepFrameless(window, { isComing: false });
  else if (options.isMinimizable === false) await keepFromMinimizing(window, options);
  if (parentId !== null) await properties.write(id, 'WM_TRANSIENT_FOR', 'WINDOW', [parentId]);

  if (isOnTaskbar === false) await listOnTaskbar(window, false);
  if (isAlwaysOnTop) await keepAbove(window, true);
}
