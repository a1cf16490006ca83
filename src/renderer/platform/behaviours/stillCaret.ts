import { createInputRest } from '../../../foundation/page/inputRest.ts';
import { focusedTextField } from '../input/textFields.ts';

/** A caret that blinks keeps the page painting. So it stands still while nobody types. */
export function stillCaretAtRest(): () => void {
  const rest = createInputRest({
    name: 'caret-rest',
    kinds: ['keydown', 'pointerdown', 'focusin'],
    afterMs: 10_000,
  });
  // Only the field gets the style: a change at the root would restyle the whole conversation, just when a key is
  // pressed.
  let field: HTMLElement | null = null;
  return rest.subscribe(() => {
    field?.style.removeProperty('caret-animation');
    field = rest.isResting() ? focusedTextField() : null;
    field?.style.setProperty('caret-animation', 'manual');
  });
}
