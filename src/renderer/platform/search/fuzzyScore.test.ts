import { expect, test } from 'vitest';
import { type FuzzyOptions, fuzzyScore, fuzzyScoreFrom } from './fuzzyScore.ts';

const scores: [text: string, query: string, want: number | null, options?: FuzzyOptions][] = [
  ['ab', 'ab', 8.96],
  ['fooBar', 'b', 4.58],
  ['fileName', 'fn', 9.84],
  ['a-b', 'ab', 9.94],
  ['abc', 'abc', 12.94],
  ['anything', '', 0],
  ['ab', 'abc', null],
  ['xyz', 'a', null],
  ['banana', 'a', null, { requireWordStart: true }],
  ['banana apple', 'a', 4.06, { requireWordStart: true }],
  // In lower case, "İ" gets longer, so positions refer to that text, which has no camel-case humps.
  ['İxBar', 'b', 0.58],
  ['a----------b ab', 'ab', 7.4, { maxSpanRatio: 2 }],
];

test.each(scores)('searching %s for "%s" scores %s', (text, query, want, options) => {
  const score = fuzzyScore(text, query, options);
  expect(score === null ? null : Number(score.toFixed(6))).toBe(want);
});

test('a failed match tells whether a later starting point could succeed', () => {
  expect(fuzzyScoreFrom('abc', 'abc', 'cx', 2)).toBe('exhausted');
  expect(fuzzyScoreFrom('a---------b', 'a---------b', 'ab', 0, 3)).toBe('too-wide');
});
