import { focusedTextField } from '../input/textFields.ts';

/**
 * The browser undoes the window's last edit, wherever it was. A user who takes back what they wrote in one email, and
 * presses once too often, would bring back, out of sight, a recipient whom they had removed from another email.
 */
export function keepUndoInPlace(): () => void {
  const ended = new AbortController();
  const onBeforeInput = (event: InputEvent) => {
    const { inputType, target } = event;
    if (!/^history(Undo|Redo)$/.test(inputType) || target === document.activeElement) return;
    // After a press beside the prompt or a document, undo still goes there, as letters do.
    if (!focusedTextField() && target instanceof HTMLElement && target.isContentEditable) return;
    event.preventDefault();
    // Editors have a history of their own, and would go back in that.
    event.stopImmediatePropagation();
  };
  addEventListener('beforeinput', onBeforeInput, { capture: true, signal: ended.signal });
  return () => ended.abort();
}
