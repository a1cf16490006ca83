import { type RefObject, useEffect } from 'react';

/** What is read gets the keys that scroll it, unless the user has gone elsewhere in the stage by then. */
export function useReadingFocus(ref: RefObject<HTMLElement | null>, selector?: string): void {
  useEffect(() => {
    const element = selector ? ref.current?.querySelector<HTMLElement>(selector) : ref.current;
    const stage = element?.closest('[role="dialog"]');
    if (stage && document.activeElement === stage) element?.focus({ preventScroll: true });
  }, [ref, selector]);
}
