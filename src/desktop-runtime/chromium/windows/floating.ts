import type { AppWindow } from '../../contract/windows.ts';
import type { SystemWindow } from '../x11/systemWindow.ts';
import { stayOverFullScreen } from '../x11/overFullScreen.ts';
import { cutWindow, letClicksThrough, onShapeDropped } from '../x11/windowShape.ts';
import { keepAbove } from '../x11/windowWishes.ts';

const ALL_WORKSPACES = 0xffff_ffff;
const FROM_APPLICATION = 1;

type Wish = (window: SystemWindow) => Promise<void>;

/** What a window that floats over others asks of the desktop. */
export interface FloatingSide {
  floating: NonNullable<AppWindow['floating']>;
  /** The wishes may be older than the desktop's window, and hold for each new one after a crash of the browser. */
  join(window: SystemWindow): Promise<void>;
  /** For a window that comes into sight. */
  comeBack(window: SystemWindow): Promise<void>;
}

export function createFloatingSide(): FloatingSide {
  const wishes = new Map<keyof FloatingSide['floating'], Wish>();
  let present: SystemWindow | null = null;
  let isOverFullScreen = false;
  let kept: SystemWindow | null = null;
  const want = (name: keyof FloatingSide['floating'], wish: Wish) => {
    wishes.set(name, wish);
    // A window may close at any moment.
    if (present) wish(present).catch(() => {});
  };
  return {
    floating: {
      setLevel(level) {
        // The other level is for windows that take the focus, and nothing lies over those.
        isOverFullScreen = level === 'floating';
        want('setLevel', (window) => keepAbove(window, true));
      },
      showOnAllWorkspaces: () =>
        want('showOnAllWorkspaces', ({ id, properties }) =>
          properties.askWindowManager(id, '_NET_WM_DESKTOP', [ALL_WORKSPACES, FROM_APPLICATION]),
        ),
      passMouse: (isOn) => want('passMouse', (window) => letClicksThrough(window, isOn)),
      setInputShape: (parts) => want('setInputShape', (window) => cutWindow(window, parts)),
    },
    async join(window) {
      present = window;
      await onShapeDropped(
        window,
        () =>
          void wishes
            .get('setInputShape')?.(window)
            .catch(() => {}),
      );
      await Promise.all(Array.from(wishes.values(), (wish) => wish(window)));
    },
    async comeBack(window) {
      if (!isOverFullScreen || kept === window) return;
      kept = window;
      await stayOverFullScreen(window);
    },
  };
}
