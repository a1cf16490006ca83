import { type RefCallback, useCallback } from 'react';
import { observeContent, onNextFrame } from './observeContent.ts';

/** Marks on the scroller itself where its content goes on, for the styles of what lies over its edges. */
export function useScrollFade(axis: 'x' | 'y'): RefCallback<HTMLElement> {
  return useCallback(
    (scroller) => {
      if (!scroller) return;
      const measure = () => {
        // Where people read from right to left, the offset is negative.
        const offset = axis === 'x' ? Math.abs(scroller.scrollLeft) : scroller.scrollTop;
        const [size, total] =
          axis === 'x'
            ? [scroller.clientWidth, scroller.scrollWidth]
            : [scroller.clientHeight, scroller.scrollHeight];
        const start = offset > 0;
        // Sizes are rounded, offsets aren't.
        const end = offset + size < total - 1;
        const fade = start && end ? 'both' : start ? 'start' : end ? 'end' : undefined;
        if (scroller.dataset.scrollFade === fade) return;
        if (fade) scroller.dataset.scrollFade = fade;
        else delete scroller.dataset.scrollFade;
      };
      const next = onNextFrame(measure);
      measure();
      scroller.addEventListener('scroll', next.request, { passive: true });
      const stopObserving = observeContent(scroller, { onResize: next.request, onMutate: next.request });
      return () => {
        next.cancel();
        scroller.removeEventListener('scroll', next.request);
        stopObserving();
      };
    },
    [axis],
  );
}
