import type { WindowOptions } from '../../contract/windows.ts';
import type { SystemWindow } from '../x11/systemWindow.ts';
import { wishForWindow } from '../x11/windowWishes.ts';

/** Looks for the window on the desktop; null where the desktop tells nothing of its windows. */
export type FindOnDesktop = () => Promise<SystemWindow | null>;

/** What is between a window and the desktop, without the browser. */
export interface DesktopSide {
  readonly number: number | null;
  /** A window that comes back after a crash of the browser is another one to the desktop. */
  join(find: FindOnDesktop): Promise<void>;
}

export function createDesktopSide(options: WindowOptions, onPlaced: () => void): DesktopSide {
  let number: number | null = null;
  return {
    get number() {
      return number;
    },
    async join(find) {
      number = null;
      const window = await find();
      if (!window) return;
      number = window.id;
      window.onPlaced(onPlaced);
      await wishForWindow(window, options);
    },
  };
}
