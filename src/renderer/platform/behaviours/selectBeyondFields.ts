import { isTextField } from '../input/isWriting.ts';

/**
 * Lets a drag that began in a field select up to the end that lies towards the pointer. The browser looks for it without
 * regard to transforms, which place the rows of lists, and would select to the other end. For a captured pointer, it
 * stays within the field. Editors look by themselves.
 */
export function selectBeyondFields(document: Document): void {
  document.addEventListener('pointerdown', ({ target, button, isTrusted }) => {
    if (!isTrusted || button !== 0 || !isTextField(target) || target.isContentEditable) return;
    // Captured any sooner, a press on a button within the field, such as the clock of a time, wouldn't reach that.
    const capture = ({ buttons, pointerId }: PointerEvent) =>
      buttons === 1 && target.setPointerCapture(pointerId);
    target.addEventListener('pointerleave', capture, { once: true });
  });
}
