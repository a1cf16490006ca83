import { expect, test } from 'vitest';
import { parseShortcut } from './shortcutText.ts';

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
