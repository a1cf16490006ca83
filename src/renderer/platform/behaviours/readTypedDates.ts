import { fillField } from '../../../foundation/page/fillField.ts';
import { isTypedDate, typedDateOf } from '../../../foundation/typedDate.ts';
import { tabbableElements } from '../input/tabbable.ts';
import { isWritingKey } from '../input/writingKey.ts';

const isPlainTab = ({ key, shiftKey, ctrlKey, altKey, metaKey }: KeyboardEvent) =>
  key === 'Tab' && !shiftKey && !ctrlKey && !altKey && !metaKey;

/**
 * The browser's field for dates passes over the marks between the numbers. It made February 11 of "1.12.1990", and of
 * "3.4.1990" a day of the year 90. So a date that is typed with them is read as a whole.
 */
export function readTypedDates(document: Document): () => void {
  const listening = new AbortController();
  const options = { capture: true, signal: listening.signal };
  let latest: HTMLInputElement | null = null;
  /** Since the latest press or other key there. The browser moves the focus by itself once a value is set. */
  let typed = '';
  const forget = () => {
    typed = '';
  };

  /** The browser may still be at the day or the month, and would lead to the year, where the next value would land. */
  const goOn = (event: KeyboardEvent, field: HTMLInputElement) => {
    const stops = tabbableElements(document);
    const next = stops[stops.indexOf(field) + 1];
    if (!next) return;
    event.preventDefault();
    next.focus();
    if (next instanceof HTMLInputElement) next.select();
  };
  const onKeyDown = (event: KeyboardEvent) => {
    const { target: field, key } = event;
    // Some keyboards have the slash above another sign.
    if (!(field instanceof HTMLInputElement) || field.type !== 'date' || key === 'Shift') return;
    if (field !== latest) forget();
    latest = field;
    const wasWhole = isTypedDate(typed);
    const shorter = typed.slice(0, -1);
    const isCorrected = key === 'Backspace' && wasWhole && isTypedDate(shorter);
    if (!isCorrected && (key === ' ' || field.readOnly || !isWritingKey(event))) {
      forget();
      if (wasWhole && isPlainTab(event)) goOn(event, field);
      return;
    }
    const changed = isCorrected ? shorter : typed + key;
    const isWhole = isTypedDate(changed);
    if (isWhole || !wasWhole) typed = changed;
    const date = isWhole && typedDateOf(typed, field.closest<HTMLElement>('[lang]')?.lang || 'en');
    if (isWhole && !date) {
      // The browser calls a half filled field wrong, and "31.2.1990", which it leaves on show. Emptied it would pass for left
      // out, and filled for another day.
      if (field.validity.badInput && date === undefined) event.preventDefault();
      else if (field.value !== '') fillField(field, '');
      return;
    }
    if (isWhole || wasWhole) event.preventDefault();
    if (date) fillField(field, date);
  };
  document.addEventListener('keydown', onKeyDown, options);
  document.addEventListener('pointerdown', forget, options);
  return () => listening.abort();
}
