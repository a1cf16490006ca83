import { useCallback, useEffect, useRef } from 'react';

/** Where the user was on a pane. */
interface Place {
  top: number;
  /** The button that had the focus: its index among those of the pane and its head, and its text. */
  button: { index: number; label: string | null } | null;
}

const isFocusLost = () => document.activeElement === document.body;
const beginningOf = (pane: HTMLElement) => pane.querySelector<HTMLElement>('h1[tabindex]') ?? pane;
const buttonsOf = (pane: HTMLElement) => [...(pane.parentElement ?? pane).querySelectorAll('button')];

/**
 * Shows a pane again as the user left it. The button with the focus often disappears with its pane or after its action:
 * the focus then stays in its row, or else goes to the title of the shown pane.
 */
export function usePanePlaces(key: string) {
  const places = useRef(new Map<string, Place>());
  const shown = useRef<HTMLElement | null>(null);
  const attach = useCallback(
    (pane: HTMLElement | null) => {
      shown.current = pane;
      const place = places.current.get(key);
      if (!pane || !place) return;
      pane.scrollTo({ top: place.top });
      const button = place.button && buttonsOf(pane)[place.button.index];
      if (isFocusLost() && button && button.textContent === place.button?.label)
        button.focus({ preventScroll: true });
    },
    [key],
  );
  useEffect(() => {
    let row: Element | null = null;
    const noteRow = ({ target }: FocusEvent) => {
      row = target instanceof Element ? target.closest('.tamb-plugins-row') : null;
    };
    const catchFocus = () => {
      if (!isFocusLost()) return;
      // A row's first button opens its page, so a second Enter does no harm.
      const pane = shown.current;
      const next = (row?.isConnected && row.querySelector('button')) || (pane && beginningOf(pane));
      next?.focus({ preventScroll: true });
    };
    const changes = new MutationObserver(() => {
      // A dialog that closes gives the focus back by itself, if it can.
      if (isFocusLost()) requestAnimationFrame(catchFocus);
    });
    document.addEventListener('focusin', noteRow);
    changes.observe(document.body, { childList: true, subtree: true });
    return () => {
      document.removeEventListener('focusin', noteRow);
      changes.disconnect();
    };
  }, []);
  return {
    attach,
    beginning: () => (shown.current ? beginningOf(shown.current) : true),
    remember() {
      const pane = shown.current;
      if (!pane) return;
      const buttons = buttonsOf(pane);
      const index = buttons.findIndex((button) => button === document.activeElement);
      const label = buttons[index]?.textContent ?? null;
      places.current.set(key, { top: pane.scrollTop, button: index < 0 ? null : { index, label } });
    },
    forget: () => void places.current.delete(key),
  };
}
