import { HOST_SHORTCUT_MESSAGE } from '../../../foundation/frames/canvasFrame.ts';
import type { KeyChord } from '../../../foundation/shortcutKey.ts';
import { onShortcutPress } from '../shortcutPresses.ts';
import { hear, tell } from './talk.ts';
import { touchKey } from './touches.ts';

let chords: KeyChord[] = [];

function chordsIn(value: unknown): KeyChord[] {
  if (!Array.isArray(value)) return [];
  return value.flatMap((one: Partial<Record<keyof KeyChord, unknown>> | null) =>
    typeof one?.key === 'string'
      ? {
          key: one.key,
          meta: one.meta === true,
          ctrl: one.ctrl === true,
          alt: one.alt === true,
          shift: one.shift === true,
        }
      : [],
  );
}

/** The page hears no key that is pressed in the canvas, so its own ones are passed on. */
export function passOnHostShortcuts(): void {
  hear('chords', (message) => {
    chords = chordsIn(message.chords);
  });
  onShortcutPress(
    () => chords,
    (press) => tell('host-shortcut', { ...press, touchKey: touchKey() }, HOST_SHORTCUT_MESSAGE),
  );
}
