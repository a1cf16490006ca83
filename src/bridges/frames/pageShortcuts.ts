import {
  isShortcutOffer,
  SHORTCUT_PRESSED,
  SHORTCUTS_WANTED,
} from '../../foundation/frames/shortcutNotices.ts';
import type { KeyChord } from '../../foundation/shortcutKey.ts';
import { apply, getterOf, methodOf } from './natives.ts';
import { onShortcutPress } from './shortcutPresses.ts';

const page = parent;
const post = parent.postMessage.bind(parent) as (message: unknown, target: string) => void;
const sourceOf = getterOf(MessageEvent.prototype, 'source');
const dataOf = getterOf(MessageEvent.prototype, 'data');
const stop = methodOf(Event.prototype, 'stopImmediatePropagation');

/**
 * The page hears no key that is pressed in a frame, so the app's shortcuts are passed on. Call it before the content's
 * own code runs: the page believes the first who asks. No message to the frame holds the proof, since content that
 * begins its document anew hears them all.
 */
export function passOnPageShortcuts(): void {
  let chords: readonly KeyChord[] = [];
  const proof = crypto.randomUUID();
  addEventListener(
    'message',
    (event) => {
      if (apply(sourceOf, event, []) !== page) return;
      const data = apply(dataOf, event, []) as { type?: unknown } | null;
      if (!isShortcutOffer(data)) return;
      apply(stop, event, []);
      ({ chords } = data);
    },
    true,
  );
  onShortcutPress(
    () => chords,
    (press) => post({ type: SHORTCUT_PRESSED, proof, press }, '*'),
  );
  post({ type: SHORTCUTS_WANTED, proof }, '*');
}
