import { createListeners, type Stop } from '../../foundation/ports/listeners.ts';
import type { Page } from '../contract/pages.ts';
import type { Pictures } from '../contract/pictures.ts';
import type { AppWindow, WindowOptions, Windows } from '../contract/windows.ts';
import { createAppWindow, type WindowHandle, type WindowLook } from './appWindow.ts';
import type { PageDouble } from './pages.ts';
import type { Later } from './turns.ts';
import type { World } from './world.ts';

export interface WindowsDouble {
  windows: Windows;
  lookOf(window: AppWindow): WindowLook;
  closeAll(): Promise<void>;
  onLastClosed(fn: () => void): Stop;
}

export interface WindowsParts {
  world: World;
  later: Later;
  pictures: Pictures;
  canFloat: boolean;
  makePage(options: WindowOptions['page']): PageDouble;
}

export function createWindows({ world, later, pictures, canFloat, makePage }: WindowsParts): WindowsDouble {
  const open = new Map<Page, WindowHandle>();
  const looks = new WeakMap<AppWindow, WindowLook>();
  const opened = createListeners<[AppWindow]>();
  const lastClosed = createListeners();
  let lastNumber = 0;

  const focus = (window: WindowHandle) => {
    for (const other of open.values()) if (other !== window) other.change({ isFocused: false });
    window.change({ isFocused: true });
  };

  return {
    windows: {
      open(options) {
        const pageDouble = makePage(options.page);
        const { page } = pageDouble;
        const handle: WindowHandle = createAppWindow({
          options,
          page,
          number: ++lastNumber,
          canFloat,
          later,
          pictures,
          display: () => world.displays[0]!,
          takeFocus: () => focus(handle),
          forget() {
            open.delete(page);
            pageDouble.end();
            handle.end();
            if (open.size === 0) lastClosed.tell();
          },
        });
        open.set(page, handle);
        looks.set(handle.window, handle.look);
        opened.tell(handle.window);
        return handle.window;
      },
      all: () => Array.from(open.values(), ({ window }) => window),
      of: (page) => open.get(page)?.window ?? null,
      onOpened: opened.add,
    },
    lookOf: (window) => looks.get(window)!,
    async closeAll() {
      const closed = Promise.withResolvers<void>();
      const stop = lastClosed.add(closed.resolve);
      if (open.size === 0) closed.resolve();
      for (const { window } of open.values()) window.destroy();
      await closed.promise;
      stop();
    },
    onLastClosed: lastClosed.add,
  };
}
