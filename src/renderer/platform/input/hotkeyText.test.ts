import { expect, test } from 'vitest';
import { chordsOfPress, isSameChord } from '../../../foundation/shortcutKey.ts';
import { translate } from '../messages/activeCatalog.ts';
import { formatHotkeys, parseHotkeys } from './hotkeyText.ts';

test('hotkeys are read for their platform, ignoring chords without exactly one key', () => {
  const none = { meta: false, ctrl: false, alt: false, shift: false };
  expect(parseHotkeys(' Mod + K, ctrl+shift, a+b, control+comma', true)).toEqual([
    { ...none, key: 'k', meta: true },
    { ...none, key: ',', ctrl: true },
  ]);
  expect(formatHotkeys('k+shift+mod, alt+up, shift', false, translate)).toEqual([
    ['Ctrl', 'Shift', 'K'],
    ['Alt', '↑'],
    ['Shift'],
  ]);
  expect(formatHotkeys('mod+shift+k', true, translate)).toEqual([['⇧', '⌘', 'K']]);
});

test.each([
  ['Russian', 'л', 'KeyK', false, 'mod+k', true],
  ['Russian', 'б', 'Comma', false, 'mod+comma', true],
  ['German', '/', 'Digit7', true, 'mod+/', true],
  ['German', '#', 'Backslash', false, 'mod+\\', true],
  ['French', '&', 'Digit1', false, 'mod+1', true],
  ['Dvorak, where it undoes', 'z', 'Slash', false, 'mod+/', false],
  ['German, where it zooms', '-', 'Slash', false, 'mod+/', false],
  ['US', 'K', 'KeyK', true, 'mod+k', false],
])('%s: Control with %s at %s, Shift %s, is %s: %s', (_, key, code, shiftKey, hotkey, isMatch) => {
  const pressed = chordsOfPress({ key, code, shiftKey, ctrlKey: true, altKey: false, metaKey: false });
  expect(pressed.some((chord) => isSameChord(chord, parseHotkeys(hotkey, false)[0]!))).toBe(isMatch);
});
