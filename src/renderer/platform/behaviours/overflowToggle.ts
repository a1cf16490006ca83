import { type RefCallback, useCallback, useState } from 'react';
import { observeExtent } from './observeExtent.ts';

/** Whether a shortened block of text hides something, and so needs a button that shows the rest. */
export function useOverflowToggle(): {
  attach: RefCallback<HTMLElement>;
  canExpand: boolean;
  isExpanded: boolean;
  toggle(): void;
} {
  const [isExpanded, setIsExpanded] = useState(false);
  const [isOverflowing, setIsOverflowing] = useState(false);

  const attach = useCallback(
    (element: HTMLElement | null) => {
      if (!element || isExpanded) return;
      const measure = () => setIsOverflowing(element.scrollHeight > element.clientHeight + 1);
      measure();
      const stopSizes = observeExtent(element, measure);
      // New words may overflow the box without changing its size.
      const words = new MutationObserver(measure);
      words.observe(element, { characterData: true, subtree: true });
      return () => {
        stopSizes();
        words.disconnect();
      };
    },
    [isExpanded],
  );
  const toggle = useCallback(() => setIsExpanded((was) => !was), []);
  return { attach, canExpand: isExpanded || isOverflowing, isExpanded, toggle };
}
