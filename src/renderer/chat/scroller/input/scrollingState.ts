import type { ScrollerCore } from '../core.ts';
import { createDeadlineSlot } from '../deadlineSlot.ts';

export type ScrollingState = ReturnType<typeof createScrollingState>;

/** The view counts as scrolling until an input window has passed without a scroll event. */
export function createScrollingState(core: ScrollerCore, onIdle: () => void) {
  const idleDeadline = createDeadlineSlot(core.env);
  return {
    get isScrolling() {
      return idleDeadline.isArmed;
    },
    scheduleScrollIdle: () => idleDeadline.arm(Math.max(1, core.model.config.userInputWindowMs), onIdle),
    stop: idleDeadline.cancel,
  };
}
