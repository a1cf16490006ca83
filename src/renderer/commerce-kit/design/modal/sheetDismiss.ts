import { type RefCallback, type RefObject, useCallback } from 'react';
import type { Handle } from '../../../../foundation/clock.ts';
import { createDelayPolicy } from '../../../../foundation/timing/delay.ts';
import { isMotionReduced, queryMedia } from '../media.ts';

/** Below this width, dialogs are sheets. The styles have the same width. */
export const narrowWindow = '(max-width: 639px)';

/** How long after the last movement a scroll counts as over, where the browser doesn't say. */
const assumedScrollEnd = createDelayPolicy({ name: 'sheet-scroll-end', delayMs: 100 });

/**
 * Closes a sheet that was dragged down. The sheet and an empty space above it are in a scroller, whose offset runs from
 * 0 to minus the sheet's height. The returned ref is for an element right above the sheet.
 */
export function useSheetScrollDismiss(
  closeButtonRef: RefObject<HTMLElement | null>,
  fadeTargetRef: RefObject<HTMLElement | null>,
  enabled: boolean,
): RefCallback<HTMLElement> {
  return useCallback(
    (sentinel) => {
      const scroller = sentinel?.parentElement;
      if (!enabled || !sentinel || !scroller) return;
      let isDismissing = false;
      let isDragged = false;
      let frame = 0;
      let scrollEnd: Handle | undefined;
      let sight: IntersectionObserver | undefined;

      /** Whoever opened the sheet may keep it open, such as while a payment is pending. */
      const restoreRefusedSheet = () => {
        if (scroller.hasAttribute('data-open'))
          scroller.scrollTo({ top: 0, behavior: isMotionReduced() ? 'instant' : 'smooth' });
      };
      const dismiss = () => {
        isDismissing = true;
        closeButtonRef.current?.click();
        frame = requestAnimationFrame(restoreRefusedSheet);
      };
      const takeScrollEnd = () => {
        if (isDismissing) restoreRefusedSheet();
        // A sheet that stays open moves back to its place first.
        isDragged = isDismissing;
        isDismissing = false;
      };
      const takeTouch = () => {
        isDragged = true;
      };
      const takeScroll = () => {
        // Keys such as Page Up scroll on past the top of a form, too.
        if (!isDragged) {
          scroller.scrollTop = 0;
          return;
        }
        const range = scroller.scrollHeight - scroller.clientHeight;
        if (fadeTargetRef.current && range > 0)
          fadeTargetRef.current.style.opacity = String(Math.max(0, 1 + scroller.scrollTop / range));
        if (!('onscrollend' in window)) {
          scrollEnd?.dispose();
          scrollEnd = assumedScrollEnd.arm(takeScrollEnd);
        }
        if (sight) return;
        sight = new IntersectionObserver(
          ([entry]) => {
            if (entry && !entry.isIntersecting && queryMedia(narrowWindow)?.matches) dismiss();
          },
          { root: scroller, rootMargin: '0px 0px -1px 0px' },
        );
        sight.observe(sentinel);
      };
      /** A user who scrolls on past the top of a form doesn't mean to close it, and would lose what they have typed. */
      const takeWheel = (event: WheelEvent) => {
        const path = event.composedPath();
        const inside = path.slice(0, path.indexOf(scroller));
        const scrollsInside = inside.some((part) => part instanceof Element && part.scrollTop > 0);
        if (event.deltaY < 0 && !event.ctrlKey && !scrollsInside) event.preventDefault();
      };
      const openings = new MutationObserver(() => {
        if (!scroller.hasAttribute('data-open')) return;
        scroller.scrollTop = 0;
        fadeTargetRef.current?.style.removeProperty('opacity');
      });

      openings.observe(scroller, { attributeFilter: ['data-open'] });
      scroller.addEventListener('touchstart', takeTouch, { passive: true });
      scroller.addEventListener('scroll', takeScroll, { passive: true });
      scroller.addEventListener('scrollend', takeScrollEnd);
      scroller.addEventListener('wheel', takeWheel, { passive: false });
      return () => {
        scroller.removeEventListener('touchstart', takeTouch);
        scroller.removeEventListener('scroll', takeScroll);
        scroller.removeEventListener('scrollend', takeScrollEnd);
        scroller.removeEventListener('wheel', takeWheel);
        scrollEnd?.dispose();
        cancelAnimationFrame(frame);
        openings.disconnect();
        sight?.disconnect();
      };
    },
    [closeButtonRef, fadeTargetRef, enabled],
  );
}
