import { useLayoutEffect, useRef } from 'react';

/**
 * A field that is disabled while its form is being saved loses the focus. It has it again afterwards, so that another
 * try is one Enter away, unless the user has gone elsewhere.
 */
export function useFocusForRetry(isSaving: boolean): void {
  const held = useRef<HTMLElement | null>(null);
  useLayoutEffect(() => {
    const focused = document.activeElement;
    if (isSaving) {
      // The browser takes the focus away a moment later.
      held.current = focused instanceof HTMLElement && focused.matches(':disabled') ? focused : null;
    } else if (focused?.contains(held.current)) held.current?.focus();
  }, [isSaving]);
}
