import { type RefObject, useEffect, useEffectEvent } from 'react';
import { isComposingKey } from '../../platform/input/composingKey.ts';

/** These elements use the arrow keys themselves. */
const KEEPS_ITS_KEYS = 'input, textarea, [contenteditable="true"], [role="listbox"], [role="menu"]';

/** Handles plain keys wherever the focus is, except in another dialog. Escape is left to the dialog. */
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
