import { type RefObject, useEffect } from 'react';
import { isReachable, popupOf, rowsOf } from './reachableRows.ts';

/** Puts the focus into a field of a menu when the menu opens, and back again from the rows at either end. */
export function useInputFocus(field: RefObject<HTMLInputElement | null>): void {
  useEffect(() => {
    const input = field.current!;
    const popup = popupOf(input);
    if (!popup) return;
    const returning = new AbortController();
    popup.addEventListener('keydown', (event) => returnFromEnd(event, popup, input), {
      capture: true,
      signal: returning.signal,
    });
    const stopTaking = popup.contains(document.activeElement) ? undefined : takeFirstFocus(popup, input);
    return () => {
      returning.abort();
      stopTaking?.();
    };
  }, [field]);
}

/** The menu focuses itself or a row when it opens. Whoever has begun to use the rows is left alone. */
function takeFirstFocus(popup: HTMLElement, input: HTMLInputElement): () => void {
  const taking = new AbortController();
  const options = { capture: true, signal: taking.signal };
  const stop = () => taking.abort();
  popup.addEventListener(
    'focusin',
    () => {
      stop();
      input.focus({ preventScroll: true });
    },
    options,
  );
  for (const use of ['keydown', 'pointerdown', 'pointermove']) popup.addEventListener(use, stop, options);
  return stop;
}

function returnFromEnd(event: KeyboardEvent, popup: HTMLElement, input: HTMLInputElement): void {
  const { key, target, ctrlKey, metaKey, altKey, shiftKey } = event;
  if (ctrlKey || metaKey || altKey || shiftKey) return;
  const rows = rowsOf(popup).filter(isReachable);
  const isAtEnd =
    (key === 'ArrowUp' && target === rows[0]) || (key === 'ArrowDown' && target === rows.at(-1));
  if (!isAtEnd) return;
  event.preventDefault();
  event.stopPropagation();
  input.focus();
}
