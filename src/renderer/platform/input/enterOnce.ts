import { isComposingKey } from './composingKey.ts';
import { isTextField } from './isWriting.ts';

/** Whoever presses again because nothing seems to come does so within this time. */
const AGAIN_MS = 1500;

/**
 * Many people press Enter twice, and mean it once. If the first has led to another field, as from the palette or "Hang
 * up" to a prompt that was begun there, the second would send what stands in it. So it does nothing, unless something
 * was typed or pressed in between.
 */
export function takeEnterOnce(): () => void {
  const ended = new AbortController();
  const options = { capture: true, signal: ended.signal };
  let first: { on: EventTarget | null; atMs: number } | null = null;
  const forget = () => {
    first = null;
  };
  const onKeyDown = (event: KeyboardEvent) => {
    if (event.key !== 'Enter' || isComposingKey(event)) return forget();
    const { target: on, timeStamp: atMs, repeat } = event;
    const isAgain = first !== null && first.on !== on && atMs - first.atMs < AGAIN_MS;
    if (first && isAgain && isTextField(on) && !isFieldInSight(first.on)) {
      event.preventDefault();
      event.stopImmediatePropagation();
      if (repeat) first.atMs = atMs;
    } else first = { on, atMs };
  };
  addEventListener('keydown', onKeyDown, options);
  for (const type of ['input', 'pointerdown']) addEventListener(type, forget, options);
  return () => ended.abort();
}

/** Whoever goes on from a page's title to its text sees where they are, and means each line. */
const isFieldInSight = (element: EventTarget | null) =>
  isTextField(element) && element.isConnected && !element.closest('[data-closed]');
