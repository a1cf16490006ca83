import { type MouseEvent, useEffect, useRef, useState } from 'react';

/** Marks the button that leads to the pane before. */
export const backMark = { 'data-setup-back': '' };

/**
 * Keeps the focus where the eye is when one pane takes another's place: on the way back, and after it, on the row
 * that was opened. A form that a button opened gets it in its first field. A pane that takes it for itself keeps it.
 */
export function usePaneFocus() {
  // A dialog is mounted later than what it is drawn in.
  const [element, setElement] = useState<HTMLElement | null>(null);
  const trail = useRef<string[]>([]);
  /** Where the focus belongs since the last press, until the next one. */
  const next = useRef<{ row?: string | undefined } | 'form' | null>(null);
  useEffect(() => {
    if (!element) return undefined;
    const find = (selector: string) => element.querySelector<HTMLElement>(selector);
    /** Whether the focus is between two controls. The field that it leaves may show its fault just then. */
    let isMoving = false;
    const take = () => {
      if (isMoving) return;
      const { activeElement } = document;
      // The focused element is gone. The dialog then moves the focus to its frame, at some moment of its own.
      const isLost = activeElement === document.body || activeElement?.contains(element);
      const place = next.current;
      if (!isLost || !place) return;
      if (place === 'form') return find('form input')?.focus();
      const row = place.row === undefined ? null : find(`[data-info-row="${CSS.escape(place.row)}"]`);
      (row ?? find('[data-setup-back]'))?.focus({ preventScroll: row === null });
    };
    const frame = element.closest<HTMLElement>('[role="dialog"]');
    const changes = new MutationObserver(take);
    changes.observe(element, { childList: true, subtree: true });
    const arrive = () => {
      isMoving = false;
      take();
    };
    const leave = ({ relatedTarget }: FocusEvent) => {
      isMoving = relatedTarget !== null;
      // By then the focus has arrived, or is lost.
      if (isMoving) requestAnimationFrame(arrive);
    };
    frame?.addEventListener('focusin', arrive);
    frame?.addEventListener('focusout', leave);
    return () => {
      changes.disconnect();
      frame?.removeEventListener('focusin', arrive);
      frame?.removeEventListener('focusout', leave);
    };
  }, [element]);

  return {
    ref: setElement,
    /** Runs before the focus moves, so that text in the dialog can be selected. */
    onPointerDownCapture() {
      next.current = null;
    },
    onClickCapture({ target }: MouseEvent) {
      if (!(target instanceof Element)) return;
      const key = target.closest<HTMLElement>('[data-info-row]')?.dataset['infoRow'];
      if (key) trail.current.push(key);
      const isBack = target.closest('[data-setup-back]') !== null;
      // After a save that failed, the field that was typed in has the focus again; see `useFocusForRetry`.
      const other = target.closest('button:not([type="submit"])') ? 'form' : null;
      next.current = isBack ? { row: trail.current.pop() } : key ? {} : other;
    },
  };
}
