import { canvasPageMessage } from '../../../foundation/frames/canvasFrame.ts';
import { apply, getterOf, methodOf } from '../natives.ts';
import { onUserTouch } from '../userTouches.ts';
import { type PageMessage, tell } from './talk.ts';

const page = parent;
const sourceOf = getterOf(MessageEvent.prototype, 'source');
const dataOf = getterOf(MessageEvent.prototype, 'data');
const stop = methodOf(Event.prototype, 'stopImmediatePropagation');
const KEY_MESSAGE = canvasPageMessage('touch-key');

let key: unknown = null;

/** Proves to the page that a message is ours, and not made up by the content. */
export const touchKey = (): unknown => key;

/** Tells the page of each touch of the user's. The key comes in answer to the first notice, and goes no further. */
export function reportTouches(): void {
  addEventListener(
    'message',
    (event) => {
      if (apply(sourceOf, event, []) !== page) return;
      const data = apply(dataOf, event, []) as PageMessage | null;
      if (data?.type !== KEY_MESSAGE) return;
      apply(stop, event, []);
      key = data.key;
    },
    true,
  );
  tell('document');
  onUserTouch((activatedAtMs) => tell('touch', { key, activatedAtMs }));
  // Anything that the user has done to the page, even scrolling, would be lost with it.
  for (const name of ['pointerdown', 'keydown', 'wheel'])
    addEventListener(name, () => tell('engaged'), { capture: true, passive: true, once: true });
  const noteTyped = (event: Event) => {
    if (!event.isTrusted || !(event instanceof InputEvent)) return;
    removeEventListener('input', noteTyped, true);
    tell('typed');
  };
  addEventListener('input', noteTyped, true);
  addEventListener('scrollend', () => tell('scrolled', { topPx: scrollY }));
}
