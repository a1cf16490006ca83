import { type RefObject, useEffect } from 'react';

/** Focuses what the user reads, so that keys scroll it, unless the user has gone elsewhere in the stage by then. */
export function useReadingFocus(ref: RefObject<HTMLElement | null>, selector?: string): void {
  useEffect(() => {
    const element = selector ? ref.current?.querySelector<HTMLElement>(selector) : ref.current;
    const stage = element?.closest('[role="dialog"]');
    const { activeElement, body } = document;
    // The body has the focus when this replaces what was read before, such as a copy.
    if (stage && (activeElement === stage || activeElement === body)) element?.focus({ preventScroll: true });
  }, [ref, selector]);
}
