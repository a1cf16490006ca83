import { shortcutKeyOf } from '../../../foundation/shortcutKey.ts';

type Press = Pick<KeyboardEvent, 'key' | 'code' | 'ctrlKey' | 'altKey' | 'shiftKey' | 'metaKey'>;

const MODIFIERS = ['Control', 'Alt', 'Shift', 'Meta'] as const;
const names = new Map([
  [' ', 'Space'],
  ['+', 'Plus'],
  [',', 'Comma'],
  ['arrowup', 'Up'],
  ['arrowdown', 'Down'],
  ['arrowleft', 'Left'],
  ['arrowright', 'Right'],
]);

/** What is pressed so far, such as "Control+Alt" and then "Control+Alt+Space". */
export function recordedKeys(press: Press): { keys: string; isWhole: boolean } {
  const { ctrlKey, altKey, shiftKey, metaKey, key } = press;
  const isHeld = [ctrlKey, altKey, shiftKey, metaKey];
  const held = MODIFIERS.filter((name, index) => isHeld[index] || name === key);
  // Not whole: modifiers under any name, and keys that only begin a character.
  const isWhole = !/^(?:Control|Alt|Shift|Meta|AltGraph|Dead|CapsLock|NumLock|Process|Unidentified)$/.test(
    key,
  );
  const name = shortcutKeyOf(press);
  const last = names.get(name) ?? name.charAt(0).toUpperCase() + name.slice(1);
  return { keys: [...held, ...(isWhole ? [last] : [])].join('+'), isWhole };
}
