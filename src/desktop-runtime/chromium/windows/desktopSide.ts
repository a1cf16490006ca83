import type { WindowOptions } from '../../contract/windows.ts';
import type { DesktopDisplay } from '../x11/desktopDisplay.ts';
import type { SystemWindow } from '../x11/systemWindow.ts';
import { wishForWindow } from '../x11/windowWishes.ts';
import { createFloatingSide, type FloatingSide } from './floating.ts';

/** Looks for the window on the desktop; null where the desktop tells nothing of its windows. */
export type FindOnDesktop = () => Promise<SystemWindow | null>;

/** What is between a window and the desktop, without the browser. */
export interface DesktopSide extends Pick<FloatingSide, 'floating'> {
  readonly number: number | null;
  /** A window that comes back after a crash of the browser is another one to the desktop. */
  join(find: FindOnDesktop): Promise<void>;
  /** Remembers who has the focus, before the window takes it. */
  noteLender(): Promise<void>;
  /** Called when the browser has brought the window forward, which not every window manager lets it do. */
  takeFocus(): Promise<void>;
  returnFocus(): Promise<void>;
}

export interface DesktopSideParts {
  options: WindowOptions;
  desktop: Pick<DesktopDisplay, 'focus'>;
  onPlaced(): void;
}

export function createDesktopSide({ options, desktop, onPlaced }: DesktopSideParts): DesktopSide {
  const { floating, join } = createFloatingSide();
  const { focus } = desktop;
  let number: number | null = null;
  let lender: number | null = null;
  return {
    get number() {
      return number;
    },
    floating,
    async join(find) {
      number = null;
      const window = await find();
      if (!window) return;
      number = window.id;
      window.onPlaced(onPlaced);
      await wishForWindow(window, options);
      await join(window);
    },
    async noteLender() {
      const holder = await focus.holder();
      if (holder !== number) lender = holder;
    },
    async takeFocus() {
      if (number !== null) await focus.give(number);
    },
    async returnFocus() {
      const holder = await focus.holder();
      // Whoever has gone on to another window stays there.
      if (lender !== null && (holder === number || holder === null)) await focus.give(lender);
      lender = null;
    },
  };
}
