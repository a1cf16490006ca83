import type { Rect } from '../../contract/values.ts';
import type { Session } from '../browser/devtools.ts';
import type { BrowserBounds } from '../browser/protocol.ts';
import type { LiveTarget } from '../pages/liveTarget.ts';

/** The window as the browser knows it. */
export interface BrowserWindow {
  readonly target: LiveTarget;
  state(): Promise<WindowStateName>;
  setState(wanted: WindowStateName): Promise<void>;
  /** The browser chooses what is left out. */
  place(bounds: Partial<Rect>): Promise<void>;
  activate(): Promise<void>;
  close(): Promise<void>;
  /** Shows until the page has painted, and wherever it is transparent. */
  paint(background: string): void;
}

export type WindowStateName = NonNullable<BrowserBounds['windowState']>;

export async function findBrowserWindow(browser: Session, target: LiveTarget): Promise<BrowserWindow> {
  const targetId = target.id;
  const { windowId } = await browser.send('Browser.getWindowForTarget', { targetId });
  const set = async (bounds: BrowserBounds) => {
    await browser.send('Browser.setWindowBounds', { windowId, bounds });
  };
  const state = async () => (await browser.send('Browser.getWindowBounds', { windowId })).bounds.windowState;
  const setState = async (wanted: WindowStateName) => {
    const present = await state();
    if (present === wanted) return;
    // The browser leaves these states only by way of the normal one.
    const isAway = present === 'minimized' || present === 'fullscreen';
    if (isAway && wanted !== 'normal') await set({ windowState: 'normal' });
    await set({ windowState: wanted });
  };
  return {
    target,
    state,
    setState,
    async place({ x: left, y: top, width, height }) {
      await setState('normal');
      await set({ left, top, width, height });
    },
    async activate() {
      // `Target.activateTarget` leaves the keys to nobody if the window was put out of sight while it opened.
      await target.session.send('Page.bringToFront');
    },
    async close() {
      await browser.send('Target.closeTarget', { targetId });
    },
    paint(background) {
      const parts = background.match(/[0-9a-f]{2}/gi) ?? [];
      const [r = 0, g = 0, b = 0] = parts.map((part) => Number.parseInt(part, 16));
      target.session.tell('Emulation.setDefaultBackgroundColorOverride', { color: { r, g, b, a: 1 } });
    },
  };
}
