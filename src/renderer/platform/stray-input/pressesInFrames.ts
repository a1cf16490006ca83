import { focusedTextField, isWriting } from '../input/isWriting.ts';

/** As long as somebody presses again because nothing seems to come. */
const AGAIN_MS = 1500;

/**
 * For a press in a frame whose buttons leave the keys to the page. Amid writing they stay there, but whoever presses again
 * by Enter means that button, and sends no half prompt. Otherwise the frame takes them: it may be a game.
 */
export function notePressInFrame(frame: HTMLIFrameElement): void {
  if (document.activeElement === frame) return;
  if (!focusedTextField() || !isWriting()) return frame.focus({ preventScroll: true });
  const untilMs = performance.now() + AGAIN_MS;
  const onKeyDown = (event: KeyboardEvent) => {
    if (event.key !== 'Enter' || event.timeStamp > untilMs) return;
    event.preventDefault();
    event.stopImmediatePropagation();
  };
  addEventListener('keydown', onKeyDown, { capture: true, once: true });
}
