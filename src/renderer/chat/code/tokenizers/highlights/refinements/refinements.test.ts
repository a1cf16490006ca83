import { expect, test } from 'vitest';
import type { Category, LexedLine } from '../categories.ts';
import { refineDeclaredConstants } from './declaredConstants.ts';
import { refinePythonStrings } from './pythonStrings.ts';
import { refineShellWords } from './shellWords.ts';

const categories: [RegExp, Category][] = [
  [/^\s/, 'plain'],
  [/^(?:const|as|async|let)$/, 'keyword'],
  [/^[()[\]{}]+$/, 'punctuation-bracket'],
  [/^[,;]$/, 'punctuation-delimiter'],
  [/^(?:=>?|\.\.\.|\|)$/, 'operator'],
  [/^\d/, 'number'],
  [/^run$/, 'function'],
];

/** A coarse lexer for words with blanks between them: all names are variables. */
const lex = (text: string): LexedLine =>
  text.split(/( )/).map((content) => ({
    content,
    category: categories.find(([pattern]) => pattern.test(content))?.[1] ?? 'variable',
  }));

const wordsOf = (line: LexedLine, category: Category) =>
  line
    .filter((token) => token.category === category)
    .map((token) => token.content)
    .join(' ');

test.each([
  ['const a = 1 , b = () => 2 , c = ( d , e )', 'a c'],
  ['const { c , ... d } = obj', 'c d'],
  ['let a = b as const , c', ''],
  ['const a = async b , c = (', ''],
  ['for ( const a of b ) c , d', 'a'],
  ['const a = 1 ; b , c', 'a'],
])('constants of %s', (text, names) => {
  expect(wordsOf(refineDeclaredConstants(lex(text)), 'constant')).toBe(names);
});

test('arguments continue on the next line only after a backslash', () => {
  const lines = refineShellWords(['run -a \\', '-b | -c', 'run', '-d'].map(lex), (index) => index > 0);
  expect(lines.map((line) => wordsOf(line, 'variable-parameter'))).toEqual(['-b', '', '']);
});

test('the field of a formatted string is code, up to its format', () => {
  const line = refinePythonStrings(
    [
      { content: '{', category: 'punctuation-special' },
      { content: 'a[1:2]!r:>3', category: 'string' },
      { content: '}', category: 'punctuation-special' },
    ],
    lex,
  );
  expect([wordsOf(line, 'variable'), wordsOf(line, 'keyword')]).toEqual(['a[1:2]', '!r:>3']);
});
