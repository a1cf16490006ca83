import type { Stop } from '../../../../foundation/ports/listeners.ts';
import type { ScrollerCore } from '../core.ts';
import type { InputTracker } from '../input/inputTracker.ts';
import type { ScrollingState } from '../input/scrollingState.ts';
import { bindScrollListeners } from '../input/scrollListeners.ts';
import type { ScrollPath } from '../input/scrollPath.ts';
import { isWithinPixel } from '../layout/viewport.ts';
import type { RowElements } from '../measuring/rowElements.ts';
import type { RowMeasurementObserver } from '../measuring/rowObserver.ts';
import type { Motion } from '../motion/motion.ts';

interface BindingDeps {
  motion: Motion;
  scrollPath: ScrollPath;
  scrolling: ScrollingState;
  input: InputTracker;
  observer: RowMeasurementObserver;
  rowElements: RowElements;
}

/** A hidden scroller reads 0, and one that is moved restarts there, so the position is written back each time. */
export function createSurfaceBinding(core: ScrollerCore, deps: BindingDeps) {
  const { surface } = core;
  const { motion, scrollPath, scrolling, observer } = deps;
  let unbindScrollListeners: Stop | undefined;

  function syncViewport() {
    if (!surface.readable()) return;
    const { scrollTopPx, viewportHeightPx } = core.snapshot.geometry.viewport;
    if (surface.readHeightPx() !== viewportHeightPx) core.commitFrame([], 'layout');
    // A layout frame would take a move for drift, and pull a pinned view back.
    else if (!isWithinPixel(surface.readScrollTopPx(), scrollTopPx)) scrollPath.readAhead();
  }

  function restoreViewportAfterSurfaceShown() {
    if (!surface.isHidden || core.options.surfaceHidden) return;
    surface.show();
    if (!surface.readable()) return;
    motion.writer.restore();
    deps.rowElements.observeAgain();
    syncViewport();
  }

  const setShown = (isShown: boolean) => (isShown ? restoreViewportAfterSurfaceShown() : surface.hide());

  return {
    syncViewport,
    setShown,
    attachScrollElement(element: HTMLElement) {
      surface.bind(element);
      if (core.options.surfaceHidden) surface.hide();
      motion.writer.restore();
      observer.observe(element);
      unbindScrollListeners = bindScrollListeners(element, {
        ...deps.input.handlers,
        onVisibilityChange: (isHidden) => setShown(!isHidden),
      });
      syncViewport();
    },
    detachScrollElement() {
      const { element } = surface;
      if (!element) return;
      scrollPath.flushScroll();
      motion.follow.cancelFollowUnlessNavigating();
      const restorePx = surface.readScrollTopPx();
      scrollPath.forgetSurface();
      observer.unobserve(element);
      surface.unbind();
      unbindScrollListeners?.();
      // The listeners are gone, so a pressed pointer counts as released.
      deps.input.handlers.onPointerUp();

      const wasScrolling = scrolling.isScrolling;
      scrolling.stop();
      motion.writer.reduce({ kind: 'element-unbound' });
      if (motion.writer.state.kind !== 'pending-bind') motion.writer.applyCorrection(restorePx);
      if (wasScrolling && core.isMounted) core.publishInteraction();
    },
  };
}
