import type { Rect } from '../../contract/values.ts';
import type { WindowOptions } from '../../contract/windows.ts';
import type { DesktopDisplay } from '../x11/desktopDisplay.ts';
import { placeWindow, type SystemWindow } from '../x11/systemWindow.ts';
import { bringBack, hintAtInput, putAway, wishForWindow } from '../x11/windowWishes.ts';
import { createFloatingSide, type FloatingSide } from './floating.ts';

/** Looks for the window on the desktop; null where the desktop tells nothing of its windows. */
export type FindOnDesktop = () => Promise<SystemWindow | null>;

/** What is between a window and the desktop, without the browser. */
export interface DesktopSide extends Pick<FloatingSide, 'floating'> {
  readonly number: number | null;
  /** A window that comes back after a crash of the browser is another one to the desktop. */
  join(find: FindOnDesktop): Promise<void>;
  /** Answers whether there is a window to be placed. */
  place(content: Rect): Promise<boolean>;
  hasFocus(): Promise<boolean>;
  /** Remembers who has the focus, before the window takes it. */
  noteLender(): Promise<void>;
  /** Called when the browser has brought the window forward, which not every window manager lets it do. */
  takeFocus(): Promise<void>;
  returnFocus(): Promise<void>;
  /** Out of sight, and off the taskbar if it stands there. */
  putAway(): Promise<void>;
  /** For a window that was put away and is in sight again. */
  comeBack(): Promise<void>;
  /** While this is on, the window manager leaves the focus where it is. */
  refuseFocus(isOn: boolean): Promise<void>;
}

export interface DesktopSideParts {
  options: WindowOptions;
  desktop: Pick<DesktopDisplay, 'focus'>;
  onPlaced(): void;
  onFocused(isOn: boolean): unknown;
}

export function createDesktopSide({ options, desktop, ...hears }: DesktopSideParts): DesktopSide {
  const { floating, join, comeBack } = createFloatingSide();
  const { focus } = desktop;
  let window: SystemWindow | null = null;
  let lender: number | null = null;
  return {
    get number() {
      return window?.id ?? null;
    },
    floating,
    async join(find) {
      window = null;
      const found = await find();
      if (!found) return;
      window = found;
      found.onPlaced(hears.onPlaced);
      found.onFocused(hears.onFocused);
      await wishForWindow(found, options);
      await join(found);
    },
    async place(content) {
      if (window) placeWindow(window, content);
      return window !== null;
    },
    hasFocus: async () => window !== null && (await focus.holder()) === window.id,
    async noteLender() {
      const holder = await focus.holder();
      // A window that is called back while it is going still has the focus itself.
      if (holder !== window?.id) lender = holder;
    },
    async takeFocus() {
      if (window) await focus.give(window.id);
    },
    async returnFocus() {
      const holder = await focus.holder();
      // A user who has gone on to another window stays there.
      if (lender !== null && (holder === null || holder === window?.id)) await focus.give(lender);
    },
    // A desktop that has gone lists nothing.
    async putAway() {
      if (window) await putAway(window).catch(() => {});
    },
    async comeBack() {
      const isListed = options.isOnTaskbar !== false;
      if (!window) return;
      await bringBack(window, { isListed }).catch(() => {});
      await comeBack(window).catch(() => {});
    },
    async refuseFocus(isOn) {
      if (window) await hintAtInput(window.properties, window.id, !isOn);
    },
  };
}
