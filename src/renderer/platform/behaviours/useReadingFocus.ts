import { type RefObject, useEffect } from 'react';

/** What is read gets the keys that scroll it, unless the user has gone elsewhere in the stage by then. */
export function useReadingFocus(ref: RefObject<HTMLElement | null>, selector?: string): void {
  useEffect(() => {
    const element = selector ? ref.current?.querySelector<HTMLElement>(selector) : ref.current;
    const stage = element?.closest('[role="dialog"]');
    const { activeElement, body } = document;
    // The body has it when this takes the place of what was read before, such as a copy.
    if (stage && (activeElement === stage || activeElement === body)) element?.focus({ preventScroll: true });
  }, [ref, selector]);
}
