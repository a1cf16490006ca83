import { createActivationGate } from '../../../foundation/page/activationGate.ts';
import { focusedTextField } from '../input/isWriting.ts';

const CONTROL =
  'a, button, input, textarea, select, label, summary, iframe, canvas, audio, video, [contenteditable], [role="button"], [role="option"], [role="separator"]';

/** The chat's own needs no help: what is typed beside it goes into it anyway, and other keys there scroll the chat. */
const PROMPT = '.tamb-prompt-field:not([role="dialog"] *)';

const holdsWords = ({ childNodes }: Element) =>
  Array.from(childNodes).some((node) => node instanceof Text && node.data.trim() !== '');

/** Some fields select all they hold as they are entered. */
function focusAgain(field: HTMLElement): void {
  const { selectionStart = null, selectionEnd = null } = field as Partial<HTMLInputElement>;
  field.focus({ preventScroll: true });
  if (selectionStart !== null) (field as HTMLInputElement).setSelectionRange(selectionStart, selectionEnd);
}

/**
 * Whoever comes back from another program by a press on no control only wants the window, and goes on writing in the same
 * field. Else the rest of a password would stand in the prompt, and Enter send it to a Bot.
 */
export function writeOnAfterReturn(document: Document): () => void {
  const gate = createActivationGate();
  const stopWatching = gate.watch(document);
  const listening = new AbortController();
  const { signal } = listening;
  let field: HTMLElement | null = null;
  const onMouseDown = (event: MouseEvent) => {
    const { target, button } = event;
    field = null;
    if (gate.allows() || button !== 0 || !(target instanceof Element) || target.closest(CONTROL)) return;
    field = focusedTextField();
    if (field?.closest(PROMPT)) field = null;
    // Over words, the press may begin to select them. So there, the field gets the focus back once it is over. An editor
    // would then begin at its top.
    if (field && (field.isContentEditable || !holdsWords(target))) event.preventDefault();
  };
  const onMouseUp = () => {
    if (field?.isConnected && getSelection()?.isCollapsed) focusAgain(field);
    field = null;
  };
  document.addEventListener('mousedown', onMouseDown, { signal });
  document.addEventListener('mouseup', onMouseUp, { signal });
  return () => {
    stopWatching();
    listening.abort();
  };
}
