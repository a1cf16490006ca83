import { HOST_SHORTCUT_MESSAGE } from '../../../foundation/frames/canvasFrame.ts';
import { chordsOfPress, isSameChord, type KeyChord, type KeyPress } from '../../../foundation/shortcutKey.ts';
import { apply, getterOf } from '../natives.ts';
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

const read = (name: keyof KeyPress) => getterOf(KeyboardEvent.prototype, name);
const keyOf = read('key');
const codeOf = read('code');
const metaKeyOf = read('metaKey');
const ctrlKeyOf = read('ctrlKey');
const altKeyOf = read('altKey');
const shiftKeyOf = read('shiftKey');

/** The page hears no key that is pressed in the canvas, so its own ones are passed on. */
export function passOnHostShortcuts(): void {
  hear('chords', (message) => {
    chords = chordsIn(message.chords);
  });
  addEventListener(
    'keydown',
    (event) => {
      if (!event.isTrusted) return;
      const press: KeyPress = {
        key: apply(keyOf, event, []) as string,
        code: apply(codeOf, event, []) as string,
        metaKey: apply(metaKeyOf, event, []) as boolean,
        ctrlKey: apply(ctrlKeyOf, event, []) as boolean,
        altKey: apply(altKeyOf, event, []) as boolean,
        shiftKey: apply(shiftKeyOf, event, []) as boolean,
      };
      if (!chordsOfPress(press).some((pressed) => chords.some((chord) => isSameChord(chord, pressed))))
        return;
      event.preventDefault();
      tell('host-shortcut', { ...press, touchKey: touchKey() }, HOST_SHORTCUT_MESSAGE);
    },
    true,
  );
}
