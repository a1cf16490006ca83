import { focusedTextField, hasBegunTyping } from '../input/textFields.ts';

/** For this long, users press again because nothing seems to happen. */
const AGAIN_MS = 1500;
/** Other fields, such as a page's title, are finished and saved as soon as they are left. */
const PROMPT = '.tamb-prompt-field *';
let untilMs = 0;

function refuseEnter(event: KeyboardEvent): void {
  if (event.key !== 'Enter' || event.timeStamp > untilMs) return;
  event.preventDefault();
  event.stopImmediatePropagation();
}

/**
 * For a press in a frame whose buttons leave the keys to the page. While the user writes a prompt, the focus stays
 * there, but Enter right after the press is dropped: it is meant for that button, and would send half a prompt.
 * Otherwise the frame takes the focus: it may be a game.
 */
export function notePressInFrame(frame: HTMLIFrameElement): void {
  if (document.activeElement === frame) return;
  if (!focusedTextField()?.matches(PROMPT) || !hasBegunTyping()) return frame.focus({ preventScroll: true });
  untilMs = performance.now() + AGAIN_MS;
  // Once, also after several presses.
  addEventListener('keydown', refuseEnter, { capture: true, once: true });
}
