import { type FocusEvent, useEffect, useRef } from 'react';

/** Gives the focus back to the field when the focused element disappears. The result goes on an element around it. */
export function useFocusReturn(focusInput: () => void) {
  const holder = useRef<Element>(null);
  // Any render can remove the focused element, and so can unmounting.
  useEffect(() => () => {
    if (holder.current?.isConnected !== false) return;
    holder.current = null;
    focusInput();
  });
  return {
    onFocus({ target }: FocusEvent) {
      holder.current = target;
    },
    onBlur() {
      holder.current = null;
    },
  };
}
