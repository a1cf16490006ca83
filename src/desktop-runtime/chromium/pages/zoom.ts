import type { Page } from '../../contract/pages.ts';
import type { LiveTarget } from './liveTarget.ts';

interface Size {
  width: number;
  height: number;
}

/** How a page sees its window: its own room, the whole window, and how many dots make one of its pixels. */
export interface PageView {
  content: Size;
  outer: Size;
  scale: number;
}

export interface Zoom {
  readonly factor: number;
  set: Page['setZoom'];
  attach(target: LiveTarget): void;
  /** The page's room in the window's own measure. A page that doesn't fit its window any more is fitted again. */
  see(view: PageView): Size;
}

/** Less than this is no title bar, but what rounding leaves. */
const LOWEST_BAR = 8;

/**
 * DevTools has no say in the browser's own zoom. So the page is laid out for a window that is smaller by the factor,
 * and then drawn larger. Such a page doesn't notice when its window changes.
 */
export function createZoom(): Zoom {
  let target: LiveTarget | null = null;
  let factor = 1;
  let room: Size | null = null;
  let scale = 1;
  let barHeight = 0;

  const apply = () => {
    if (factor === 1) return target?.session.tell('Emulation.clearDeviceMetricsOverride');
    if (!room) return;
    target?.session.tell('Emulation.setDeviceMetricsOverride', {
      width: Math.ceil(room.width / factor),
      height: Math.ceil(room.height / factor),
      deviceScaleFactor: scale * factor,
      scale: factor,
      mobile: false,
      // Otherwise nothing would be drawn beyond the smaller size.
      dontSetVisibleSize: true,
    });
  };

  return {
    get factor() {
      return factor;
    },
    set(next) {
      if (next === factor) return;
      factor = next;
      apply();
    },
    attach(next) {
      target = next;
      if (factor !== 1) apply();
    },
    see({ content, outer, scale: seen }) {
      if (factor === 1) {
        // The user can still reach the browser's own zoom, with the wheel.
        const browserZoom = outer.width / content.width;
        scale = Math.round((seen / browserZoom) * 100) / 100;
        const rest = Math.round(outer.height - content.height * browserZoom);
        barHeight = rest < LOWEST_BAR ? 0 : rest;
      }
      const before = room;
      room = { width: outer.width, height: outer.height - barHeight };
      if (factor !== 1 && (room.width !== before?.width || room.height !== before.height)) apply();
      return room;
    },
  };
}
