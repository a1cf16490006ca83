import { chordsOfPress, isSameChord, type KeyChord, type KeyPress } from '../../foundation/shortcutKey.ts';
import { apply, getterOf } from './natives.ts';

const read = (name: keyof KeyPress) => getterOf(KeyboardEvent.prototype, name);
const keyOf = read('key');
const codeOf = read('code');
const metaKeyOf = read('metaKey');
const ctrlKeyOf = read('ctrlKey');
const altKeyOf = read('altKey');
const shiftKeyOf = read('shiftKey');

/** Tells of the user's presses of these shortcuts, and keeps the browser from answering them. */
export function onShortcutPress(chords: () => readonly KeyChord[], tell: (press: KeyPress) => void): void {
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
      if (!chordsOfPress(press).some((pressed) => chords().some((chord) => isSameChord(chord, pressed))))
        return;
      event.preventDefault();
      tell(press);
    },
    true,
  );
}
