import { createActivationGate } from '../../../foundation/page/activationGate.ts';
import { rememberFocus } from './rememberFocus.ts';
import { focusedTextField } from '../input/textFields.ts';

const CONTROL =
  'a, button, input, textarea, select, label, summary, iframe, canvas, audio, video, [contenteditable], [role="button"], [role="option"], [role="separator"]';

/**
 * The chat's own prompt needs no help: what is typed beside it goes into it anyway, and other keys there scroll the
 * chat.
 */
const PROMPT = '.tamb-prompt-field:not([role="dialog"] *)';

const holdsWords = ({ childNodes }: Element) =>
  Array.from(childNodes).some((node) => node instanceof Text && node.data.trim() !== '');

/**
 * A user who comes back from another program by a press on no control only wants the window, and goes on writing in the
 * same field. Otherwise the rest of a password would go into the prompt, and Enter would send it to a Bot.
 */
export function writeOnAfterReturn(): () => void {
  const gate = createActivationGate();
  const stopWatching = gate.watch(document);
  const listening = new AbortController();
  const { signal } = listening;
  let enterAgain: (() => void) | null = null;
  const onMouseDown = (event: MouseEvent) => {
    const { target, button } = event;
    enterAgain = null;
    if (gate.allows() || button !== 0 || !(target instanceof Element) || target.closest(CONTROL)) return;
    const field = focusedTextField();
    if (!field || field.closest(PROMPT)) return;
    // A press on text may begin to select it, so there the field gets the focus back after the press. An editor would
    // then begin at its top, so it never loses the focus.
    if (field.isContentEditable || !holdsWords(target)) event.preventDefault();
    else enterAgain = rememberFocus(field);
  };
  const onMouseUp = () => {
    if (getSelection()?.isCollapsed) enterAgain?.();
    enterAgain = null;
  };
  document.addEventListener('mousedown', onMouseDown, { signal });
  document.addEventListener('mouseup', onMouseUp, { signal });
  return () => {
    stopWatching();
    listening.abort();
  };
}
