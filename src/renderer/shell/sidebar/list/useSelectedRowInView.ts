import { type RefObject, useEffect } from 'react';

/**
 * The list fills from several sources, and what comes late may push the open chat's row out of view. So the list
 * follows that row, until the user scrolls or goes into the list.
 */
export function useSelectedRowInView(scroller: RefObject<HTMLElement | null>): void {
  useEffect(() => {
    const element = scroller.current!;
    const sizes = new ResizeObserver(() =>
      element.querySelector('[aria-current]')?.scrollIntoView({ block: 'nearest' }),
    );
    for (const box of [element, ...element.children]) sizes.observe(box);
    const listening = new AbortController();
    const stop = () => {
      sizes.disconnect();
      listening.abort();
    };
    // The buttons over the list scroll it too.
    const list = element.parentElement!;
    for (const type of ['wheel', 'pointerdown', 'focusin'])
      list.addEventListener(type, stop, { passive: true, signal: listening.signal });
    return stop;
  }, [scroller]);
}
