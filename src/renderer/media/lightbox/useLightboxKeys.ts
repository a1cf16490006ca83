import { type RefObject, useEffect, useEffectEvent } from 'react';
import { isComposingKey } from '../../platform/input/composingKey.ts';

/** Whatever has the focus there has a use of its own for the arrows. */
const KEEPS_ITS_KEYS = 'input, textarea, [contenteditable="true"], [role="listbox"], [role="menu"]';

/** Plain keys, wherever the focus is, unless that is in another dialog. Escape is the dialog's. */
export function useLightboxKeys(
  root: RefObject<HTMLElement | null>,
  handle: (event: KeyboardEvent) => void,
): void {
  const onKeyDown = useEffectEvent((event: KeyboardEvent) => {
    const { target } = event;
    if (event.ctrlKey || event.metaKey || event.altKey || isComposingKey(event)) return;
    if (!(target instanceof Element) || target.closest(KEEPS_ITS_KEYS)) return;
    if (target.closest('[role="dialog"]')?.contains(root.current) === false) return;
    handle(event);
    if (event.defaultPrevented) event.stopPropagation();
  });
  useEffect(() => {
    const listening = new AbortController();
    document.addEventListener('keydown', (event) => onKeyDown(event), {
      capture: true,
      signal: listening.signal,
    });
    return () => listening.abort();
  }, []);
}
