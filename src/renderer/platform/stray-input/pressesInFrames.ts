import { focusedTextField, isWriting } from '../input/isWriting.ts';

/** As long as somebody presses again because nothing seems to come. */
const AGAIN_MS = 1500;
/** Other fields, such as a page's title, end and are saved as soon as they are left. */
const PROMPT = '.tamb-prompt-field *';
let untilMs = 0;

function refuseEnter(event: KeyboardEvent): void {
  if (event.key !== 'Enter' || event.timeStamp > untilMs) return;
  event.preventDefault();
  event.stopImmediatePropagation();
}

/**
 * For a press in a frame whose buttons leave the keys to the page. Amid a prompt they stay there, but whoever presses again
 * by Enter means that button, and sends no half prompt. Otherwise the frame takes them: it may be a game.
 */
export function notePressInFrame(frame: HTMLIFrameElement): void {
  if (document.activeElement === frame) return;
  if (!focusedTextField()?.matches(PROMPT) || !isWriting()) return frame.focus({ preventScroll: true });
  untilMs = performance.now() + AGAIN_MS;
  // Once, also after several presses.
  addEventListener('keydown', refuseEnter, { capture: true, once: true });
}
