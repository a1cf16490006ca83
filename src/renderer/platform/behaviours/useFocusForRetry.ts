import { useLayoutEffect, useRef } from 'react';
import { createTaskBoundaryPolicy } from '../../../foundation/timing/taskBoundary.ts';

const closing = createTaskBoundaryPolicy({ name: 'focus-for-retry' });

/**
 * A field that is disabled while its form is being saved loses the focus. If the form is still there afterwards, the
 * field has it again, so that another try is one Enter away, unless the user has gone elsewhere.
 */
export function useFocusForRetry(isSaving: boolean): void {
  const held = useRef<HTMLElement | null>(null);
  useLayoutEffect(() => {
    if (isSaving) {
      // The browser takes the focus away a moment later.
      const focused = document.activeElement;
      held.current = focused instanceof HTMLElement && focused.matches(':disabled') ? focused : null;
      return undefined;
    }
    // A form that was saved closes just after this.
    const timer = closing.arm(() => {
      if (document.activeElement?.contains(held.current)) held.current?.focus();
    });
    return timer.dispose;
  }, [isSaving]);
}
