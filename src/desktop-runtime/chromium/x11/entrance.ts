import { lazy } from '../../../foundation/lazy.ts';
import type { XConnection } from './connection.ts';
import { request } from './packets.ts';
import type { XProperties } from './properties.ts';
import { hintAtInput, isManagedBy, keepFrameless } from './windowWishes.ts';

/** How a window shall come up, before the browser can be asked for anything. */
export interface Entrance {
  /** The program's own name for the window. */
  instance: string;
  /** It begins out of sight, and takes the focus from nobody. */
  isHidden: boolean;
  hasFrame: boolean;
  /** Settles when the browser does what it is asked for, so that a hidden window can be shown. */
  whenOpen: Promise<unknown>;
}

const CHANGE_ATTRIBUTES = 2;
const EVENT_MASK = 0x800;
const PROPERTY_EVENTS = 0x40_0000;
const WINDOWS_MADE = 0x8_0000;
const CREATE_NOTIFY = 16;
const PROPERTY_NOTIFY = 28;

const HAS_INPUT_AND_STATE = 3;
const TAKES_NO_INPUT = 0;
const [NORMAL, ICONIC] = [1, 3];

/** Read once ahead of time, since the first question about each name takes a while. */
const PROPERTIES_READ = ['WM_CLASS', 'WM_HINTS', 'WM_STATE', 'WM_CHANGE_STATE', '_MOTIF_WM_HINTS'];

/** Resolves when the next window can't be missed; the returned function ends the watch. */
export type PrepareEntrance = (entrance: Entrance) => Promise<() => void>;

/**
 * The browser shows each new window at once, in the middle of whatever the user does. This catches the window after it
 * is made and before it is shown, when the window manager has yet to read how it wants to begin.
 */
export function createEntrances(connection: XConnection, properties: XProperties): PrepareEntrance {
  const { root, tell, attempt, onEvent } = connection;
  const learnNames = lazy(() => Promise.all(PROPERTIES_READ.map((name) => properties.read(root, name))));
  let awaited = 0;

  /** Once the window is there, the browser also asks for it to be brought forward, with the focus. */
  const keepHidden = async (window: number, whenOpen: Promise<unknown>) => {
    const hide = async () => {
      const [state] = await properties.read(window, 'WM_STATE');
      if (state === NORMAL) await properties.askWindowManager(window, 'WM_CHANGE_STATE', [ICONIC]);
    };
    const stop = properties.onChanged(window, 'WM_STATE', () => void hide().catch(() => {}));
    const admit = () => {
      stop();
      return hintAtInput(properties, window, true);
    };
    whenOpen.then(admit).catch(() => {});
    const hints = [HAS_INPUT_AND_STATE, TAKES_NO_INPUT, ICONIC, 0, 0, 0, 0, 0, 0];
    await properties.write(window, 'WM_HINTS', 'WM_HINTS', hints);
    // On a busy machine it may be in sight by now.
    await hide();
  };

  const beginBare = async (window: number, whenOpen: Promise<unknown>) => {
    const stop = await keepFrameless({ id: window, connection, properties }, { isComing: true });
    whenOpen.then(stop, stop);
  };

  return async ({ instance, isHidden, hasFrame, whenOpen }) => {
    await learnNames();
    // Plasma's floating windows go by the screen's properties.
    const isOnPlasma = await isManagedBy({ connection, properties }, 'KWin').catch(() => false);
    const lasting = isOnPlasma ? PROPERTY_EVENTS : 0;
    const met = new Set<number>();
    const meet = async (window: number) => {
      if (met.has(window)) return;
      const name = await properties.readText(window, 'WM_CLASS');
      if (met.has(window) || !name.startsWith(`${instance}\0`)) return;
      met.add(window);
      await Promise.all([isHidden && keepHidden(window, whenOpen), !hasFrame && beginBare(window, whenOpen)]);
    };
    const stop = onEvent((event) => {
      const kind = event[0]! & 0x7f;
      if (kind !== CREATE_NOTIFY && kind !== PROPERTY_NOTIFY) return;
      const window = event.readUInt32LE(kind === CREATE_NOTIFY ? 8 : 4);
      if (kind === CREATE_NOTIFY) tell(request(CHANGE_ATTRIBUTES, 0, window, EVENT_MASK, PROPERTY_EVENTS));
      // Most windows that are made meanwhile are other programs', and may be gone again.
      meet(window).catch(() => {});
    });
    awaited += 1;
    await attempt(request(CHANGE_ATTRIBUTES, 0, root, EVENT_MASK, WINDOWS_MADE | lasting));
    return () => {
      stop();
      awaited -= 1;
      if (awaited === 0) tell(request(CHANGE_ATTRIBUTES, 0, root, EVENT_MASK, lasting));
    };
  };
}
