import type { Stop } from '../../../foundation/ports/listeners.ts';

/** Some fields save or close when they lose the focus, which they mustn't do for their own menu. */
export function hideFocusLoss(field: HTMLElement): Stop {
  const shown = new AbortController();
  const hide = (event: Event) => event.target === field && event.stopPropagation();
  for (const type of ['blur', 'focusout', 'focus', 'focusin'])
    addEventListener(type, hide, { capture: true, signal: shown.signal });
  return () => shown.abort();
}
