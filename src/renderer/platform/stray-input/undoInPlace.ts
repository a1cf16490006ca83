import { focusedTextField } from '../input/isWriting.ts';

/**
 * The browser undoes the window's last edit, wherever it was. Whoever takes back what they wrote in one email, and presses
 * once too often, would bring back a recipient whom they have removed from another, out of sight.
 */
export function keepUndoInPlace(): () => void {
  const ended = new AbortController();
  const onBeforeInput = (event: InputEvent) => {
    const { inputType, target } = event;
    if (!/^history(Undo|Redo)$/.test(inputType) || target === document.activeElement) return;
    // Whoever has pressed beside the prompt or a document goes on there, as with letters.
    if (!focusedTextField() && target instanceof HTMLElement && target.isContentEditable) return;
    event.preventDefault();
    // Editors have a history of their own, and would go back in that.
    event.stopImmediatePropagation();
  };
  addEventListener('beforeinput', onBeforeInput, { capture: true, signal: ended.signal });
  return () => ended.abort();
}
