import { type RefObject, useEffect } from 'react';
import { isAnyOverlayOpen } from '../../platform/overlays/openStack.ts';

/** Takes the focus, and takes it back when what had it is removed, such as a deleted row. */
export function useKeptFocus(root: RefObject<HTMLElement | null>): void {
  useEffect(() => {
    const element = root.current;
    if (!element) return;
    const take = () => element.focus({ preventScroll: true });
    take();
    const isLost = () => document.activeElement === document.body && !isAnyOverlayOpen();
    // When a row goes, the question about it may still have the focus. It closes later, and gets to place the focus
    // first.
    const removals = new MutationObserver(() => isLost() && requestAnimationFrame(() => isLost() && take()));
    removals.observe(document.body, { childList: true, subtree: true });
    return () => removals.disconnect();
  }, [root]);
}
