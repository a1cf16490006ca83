import { flushSync } from 'react-dom';
import { type Clock, realClock } from '../../../../foundation/clock.ts';
import { createDelayPolicy } from '../../../../foundation/timing/delay.ts';
import { prefersReducedMotion } from '../../../platform/motion/reducedMotion.ts';
import type { ScrollerEnvironment } from '../environment.ts';

export function createBrowserEnvironment(clock: Clock = realClock): ScrollerEnvironment {
  return {
    now: () => clock.monotonicNow(),
    scheduleDeadline: (run, delayMs) =>
      createDelayPolicy({ name: 'scroller-deadline', delayMs: Math.ceil(delayMs), clock }).arm(run).dispose,
    requestFrame(run) {
      const frame = requestAnimationFrame(run);
      return () => cancelAnimationFrame(frame);
    },
    createResizeObserver(onResize) {
      const observer = new ResizeObserver((entries) =>
        onResize(
          entries.map(({ target, borderBoxSize }) => ({
            target,
            heightPx: borderBoxSize[0]?.blockSize ?? 0,
          })),
        ),
      );
      return {
        observe: (element) => observer.observe(element, { box: 'border-box' }),
        unobserve: (element) => observer.unobserve(element),
        disconnect: () => observer.disconnect(),
      };
    },
    readElementHeightPx: (element) => element.getBoundingClientRect().height,
    // A timer or a frame would come after the paint, and show every new line out of place once.
    queueObserverMicrotask: (run) => queueMicrotask(run),
    publishObserverUpdate: flushSync,
    get reducedMotion() {
      return prefersReducedMotion();
    },
    isFrameClockPaused: () => document.hidden,
  };
}
