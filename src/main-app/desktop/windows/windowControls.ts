import type { Page } from '../../../desktop-runtime/contract/pages.ts';
import type { Rect } from '../../../desktop-runtime/contract/values.ts';
import type { AppWindow } from '../../../desktop-runtime/contract/windows.ts';
import type { Clock } from '../../../foundation/clock.ts';
import { TAMB_MIN_WINDOW_SIZE } from '../../../main-core/windows/windowSize.ts';
import type { WindowState } from '../../../contracts/host/methods/windowsAndSettings.ts';
import { resizedBounds } from './widthResize.ts';
import { windowStateOf } from './windowStateFeed.ts';

export interface WindowControlsHost {
  appWindowOf(page: Page): AppWindow | null;
  isWindowShown(): boolean;
  focusMainWindow(): void;
  noteCloseWindow(window: AppWindow): void;
  getMainWindow(): AppWindow | null;
  setTitleBarOverlayTone(window: AppWindow, isOverlayTone: boolean): void;
  workAreaFor(window: AppWindow): Rect;
  clock: Clock;
}

/** What a page may do with its own window. A page without one changes nothing. */
export interface AppWindowControls {
  getWindowState(page: Page): WindowState;
  isShown(): boolean;
  minimize(page: Page): void;
  focus(): void;
  toggleMaximize(page: Page): void;
  close(page: Page): void;
  setTitleBarOverlayTone(isOverlayTone: boolean): void;
  /** Takes the page's own pixels, and answers in them by how much the window did change. */
  resizeWidth(page: Page, deltaWidth: number): number;
}

/** By then a window's state tells of its new width, or the desktop has refused that. */
const RESIZE_SETTLES_MS = 2000;

export function createAppWindowControls(host: WindowControlsHost): AppWindowControls {
  const { appWindowOf, clock } = host;
  /** The page is laid out in its new width, and may ask for the next one, before the window's state tells of it. */
  const resized = new WeakMap<AppWindow, { content: Rect; settledAtMs: number }>();
  const contentOf = (window: AppWindow) => {
    const last = resized.get(window);
    return last && clock.monotonicNow() < last.settledAtMs ? last.content : window.state.content;
  };
  return {
    getWindowState(page) {
      const window = appWindowOf(page);
      return window ? windowStateOf(window) : { isFullscreen: false, isMaximized: false };
    },
    isShown: host.isWindowShown,
    focus: host.focusMainWindow,
    minimize: (page) => appWindowOf(page)?.minimize(),
    toggleMaximize(page) {
      const window = appWindowOf(page);
      if (window?.state.isMaximized) window.unmaximize();
      else window?.maximize();
    },
    close(page) {
      const window = appWindowOf(page);
      if (!window) return;
      host.noteCloseWindow(window);
      window.close();
    },
    setTitleBarOverlayTone(isOverlayTone) {
      const window = host.getMainWindow();
      if (window) host.setTitleBarOverlayTone(window, isOverlayTone);
    },
    resizeWidth(page, deltaWidth) {
      const window = appWindowOf(page);
      if (!window || window.state.isMaximized || window.state.isFullScreen) return 0;
      const zoom = Number.isFinite(page.zoom) && page.zoom > 0 ? page.zoom : 1;
      const content = contentOf(window);
      const next = resizedBounds(
        content,
        host.workAreaFor(window),
        Math.round(deltaWidth * zoom),
        Math.round(TAMB_MIN_WINDOW_SIZE.width * zoom),
      );
      const applied = next.width - content.width;
      if (applied !== 0) {
        resized.set(window, { content: next, settledAtMs: clock.monotonicNow() + RESIZE_SETTLES_MS });
        window.setContent(next);
      }
      return applied / zoom;
    },
  };
}
