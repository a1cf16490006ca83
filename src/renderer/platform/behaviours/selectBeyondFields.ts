import { isTextField } from '../input/textFields.ts';

/**
 * Lets a drag that began in a field select up to the field's end that lies towards the pointer. The browser ignores the
 * transforms that place the rows of lists, and would select to the other end. With a captured pointer, the selection
 * stays within the field. Editors find the end themselves.
 */
export function selectBeyondFields(document: Document): void {
  document.addEventListener('pointerdown', ({ target, button, isTrusted }) => {
    if (!isTrusted || button !== 0 || !isTextField(target) || target.isContentEditable) return;
    // If the pointer were captured any sooner, a press wouldn't reach a button within the field, such as the clock of a
    // time.
    const capture = ({ buttons, pointerId }: PointerEvent) =>
      buttons === 1 && target.setPointerCapture(pointerId);
    target.addEventListener('pointerleave', capture, { once: true });
  });
}
