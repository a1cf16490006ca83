import { type FocusEvent, useEffect, useRef } from 'react';

const ownSurfaces =
  '[data-menu-popup], [data-component="preview-card-layer-popup"], [data-base-ui-focus-guard]';

/** Closes a menu with all its submenus when the focus goes elsewhere. The result belongs to its `onBlur`. */
export function useFocusOutCloser(close: () => void): (event: FocusEvent) => void {
  const waiting = useRef<AbortController>(null);
  useEffect(() => () => waiting.current?.abort(), []);

  const check = (target: EventTarget | null) => {
    if (target instanceof Element && target !== document.body && !target.closest(ownSurfaces)) close();
  };
  return ({ relatedTarget }) => {
    waiting.current?.abort();
    if (relatedTarget) return check(relatedTarget);
    // A row that goes away leaves the focus nowhere for a moment.
    waiting.current = new AbortController();
    const options = { capture: true, once: true, signal: waiting.current.signal };
    document.addEventListener('focusin', ({ target }) => check(target), options);
  };
}
