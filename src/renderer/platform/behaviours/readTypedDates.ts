import { fillField } from '../../../foundation/page/fillField.ts';
import { isTypedDate, typedDateOf } from '../../../foundation/typedDate.ts';
import { tabbableElements } from '../input/tabbable.ts';
import { isCharacterKey } from '../input/characterKey.ts';

const isPlainTab = ({ key, shiftKey, ctrlKey, altKey, metaKey }: KeyboardEvent) =>
  key === 'Tab' && !shiftKey && !ctrlKey && !altKey && !metaKey;

/**
 * The browser's date field ignores the marks between the numbers. It took "1.12.1990" for February 11, and "3.4.1990"
 * for a day of the year 90. So a date that is typed with them is read as a whole.
 */
export function readTypedDates(document: Document): () => void {
  const listening = new AbortController();
  const options = { capture: true, signal: listening.signal };
  let latest: HTMLInputElement | null = null;
  /**
   * What was typed there since the latest press or other key. The browser moves the focus by itself once a value is
   * set.
   */
  let typed = '';
  const forget = () => {
    typed = '';
  };

  /**
   * The browser may still be at the day or the month. Tab would then lead to the year, where the next value would land.
   */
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
    // On some keyboards, the slash needs Shift.
    if (!(field instanceof HTMLInputElement) || field.type !== 'date' || key === 'Shift') return;
    if (field !== latest) forget();
    latest = field;
    const wasWhole = isTypedDate(typed);
    const shorter = typed.slice(0, -1);
    const isCorrected = key === 'Backspace' && wasWhole && isTypedDate(shorter);
    if (!isCorrected && (key === ' ' || field.readOnly || !isCharacterKey(event))) {
      forget();
      if (wasWhole && isPlainTab(event)) goOn(event, field);
      return;
    }
    const changed = isCorrected ? shorter : typed + key;
    const isWhole = isTypedDate(changed);
    if (isWhole || !wasWhole) typed = changed;
    const date = isWhole && typedDateOf(typed, field.closest<HTMLElement>('[lang]')?.lang || 'en');
    if (isWhole && !date) {
      // The browser reports a half-filled field as invalid, and also "31.2.1990", which it leaves on show. An emptied
      // field would pass for left out, and a filled one for another day.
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
