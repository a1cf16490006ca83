import { type FocusEvent, useEffect, useRef } from 'react';

/** Gives the focus back to the field when what has it disappears. The result belongs to an element around it. */
export function useFocusReturn(focusInput: () => void) {
  const holder = useRef<Element>(null);
  // Any drawing can take it away, and the last one takes everything.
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
