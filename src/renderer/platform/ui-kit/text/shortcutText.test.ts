import { expect, test } from 'vitest';
import { looksLikeShortcut, parseShortcut } from './shortcutText.ts';

test.each([
  ['Ctrl+K', ['Ctrl K']],
  ['Ctrl F', ['Ctrl F']],
  ['⇧⌘P', ['⇧ ⌘ P']],
  ['Ctrl++', ['Ctrl +']],
  ['Ctrl+K Ctrl+S', ['Ctrl K', 'Ctrl S']],
  ['g then i', ['g', 'i']],
  ['Shift+F10', ['Shift F10']],
  ['  ', []],
])('reads %o', (text, chords) => {
  expect(parseShortcut(text).map((chord) => chord.join(' '))).toEqual(chords);
});

test.each([
  ['Ctrl+K', true],
  ['F12', true],
  ['?', true],
  ['press Esc', true],
  ['⌫', true],
  ['Enter or Space', false],
  ['hello', false],
  ['escapade', false],
  [' ', false],
])('%o looks like a shortcut: %o', (text, wanted) => {
  expect(looksLikeShortcut(text)).toBe(wanted);
});
