import { type RefObject, useEffect } from 'react';

/** Takes the focus, and takes it back when what had it is removed, such as a deleted row. */
export function useKeptFocus(root: RefObject<HTMLElement | null>): void {
  useEffect(() => {
    const element = root.current;
    if (!element) return;
    const take = () => element.focus({ preventScroll: true });
    take();
    const removals = new MutationObserver(() => document.activeElement === document.body && take());
    removals.observe(element, { childList: true, subtree: true });
    return () => removals.disconnect();
  }, [root]);
}
