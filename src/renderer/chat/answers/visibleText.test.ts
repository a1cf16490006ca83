import { expect, test } from 'vitest';
import { visibleLineOf, visiblePiecesOf } from './visibleText.ts';

test.each([
  ['a change of writing direction', 'a\u202Etxt.sh', 'a⟨U+202E⟩txt.sh'],
  ['what a terminal would erase', 'rm x\r\u001B[2Kls', 'rm x⟨U+000D⟩⟨U+001B⟩[2Kls'],
  [
    'characters without width',
    'a\u200B\u200B\u{E0041}\u3164\u2028b',
    'a⟨U+200B×2⟩⟨U+E0041⟩⟨U+3164⟩⟨U+2028⟩b',
  ],
  [
    'accents that would cover the lines around them',
    `a${'\u0301'.repeat(4)}\u0331\u0301\u0301`,
    `a${'\u0301'.repeat(4)}⟨U+0331⟩⟨U+0301×2⟩`,
  ],
  ['a second line', 'ls\nrm x', 'ls ↵ rm x'],
  ['spaces that push the rest away', `ls${' '.repeat(300)}rm`, 'ls⟨␣×300⟩rm'],
  ['empty lines that push the rest away', `ls${'\n '.repeat(50)}\nrm`, 'ls⟨↵×51⟩rm'],
  ['no marks in honest prose', 'Café 👨‍👩‍👧 ❤️ می\u200Cروم', 'Café 👨‍👩‍👧 ❤️ می\u200Cروم'],
])('shows %s', (_, text, shown) => {
  expect(visibleLineOf(text)).toBe(shown);
});

test('in code, right-to-left words keep their places', () => {
  expect(visiblePiecesOf('mv אב גד', 'code').map(({ kind }) => kind)).toEqual([
    'plain',
    'isolated',
    'plain',
    'isolated',
  ]);
});
