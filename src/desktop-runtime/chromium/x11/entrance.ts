import type { XConnection } from './connection.ts';
import { request } from './packets.ts';
import type { XProperties } from './properties.ts';
import { hintAtInput } from './windowWishes.ts';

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
const HAS_DECORATIONS = 1 << 1;

/**
 * The browser shows each new window at once, in the middle of whatever the user does. This meets the window between
 * its making and its showing, where the window manager has yet to read how it wants to begin. Resolves when the next
 * window can't be missed; the returned function ends the watch.
 */
export async function prepareEntrance(
  { root, tell, attempt, onEvent }: XConnection,
  properties: XProperties,
  { instance, isHidden, hasFrame, whenOpen }: Entrance,
): Promise<() => void> {
  const met = new Set<number>();
  /** Once the window is there, the browser also asks for it to be brought forward, with the focus. */
  const keepHidden = async (window: number) => {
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
  };
  const meet = async (window: number) => {
    if (met.has(window) || !(await properties.readText(window, 'WM_CLASS')).startsWith(`${instance}\0`))
      return;
    met.add(window);
    await Promise.all([
      isHidden && keepHidden(window),
      !hasFrame &&
        properties.write(window, '_MOTIF_WM_HINTS', '_MOTIF_WM_HINTS', [HAS_DECORATIONS, 0, 0, 0, 0]),
    ]);
  };
  const stop = onEvent((event) => {
    const kind = event[0]! & 0x7f;
    if (kind !== CREATE_NOTIFY && kind !== PROPERTY_NOTIFY) return;
    const window = event.readUInt32LE(kind === CREATE_NOTIFY ? 8 : 4);
    if (kind === CREATE_NOTIFY) tell(request(CHANGE_ATTRIBUTES, 0, window, EVENT_MASK, PROPERTY_EVENTS));
    // Most windows that are made meanwhile are other programs', and may be gone again.
    meet(window).catch(() => {});
  });
  await attempt(request(CHANGE_ATTRIBUTES, 0, root, EVENT_MASK, WINDOWS_MADE));
  return () => {
    stop();
    tell(request(CHANGE_ATTRIBUTES, 0, root, EVENT_MASK, 0));
  };
}
