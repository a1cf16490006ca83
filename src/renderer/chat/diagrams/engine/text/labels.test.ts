import { expect, test } from 'vitest';
import { createLabeller } from './labels.ts';
import { EMPHASIS, LOWERED, RAISED, STRONG } from './runs.ts';

const label = createLabeller({ width: (text) => text.replaceAll('\u00ad', '').length });

test.each([
  [
    '`**a** *b*`',
    [
      ['a', STRONG],
      [' ', 0],
      ['b', EMPHASIS],
    ],
  ],
  ['`snake_case_name * b * c`', [['snake_case_name * b * c', 0]]],
  ['**a** <div>b</div> <T>', [['**a** b <T>', 0]]],
  [
    '<sup>a<sub>b</sub>c</sup>&lt;b&gt;',
    [
      ['a', RAISED],
      ['b', LOWERED],
      ['c', RAISED],
      ['<b>', 0],
    ],
  ],
])('the runs of %j', (text, runs) => {
  expect(
    label(text)
      .lines.flat()
      .map((run) => [run.text, run.style]),
  ).toEqual(runs);
});

test.each([
  ['one two three', 7, ['one two', 'three']],
  ['a light&shy;house', 8, ['a light-', 'house']],
  ['a light&shy;house', 12, ['a lighthouse']],
  ['ab abcdefgh', 3, ['ab', 'abc', 'def', 'gh']],
  ['a<br/><br>b', 9, ['a', '', 'b']],
  [String.raw`a\n$$b \neq c$$`, 20, ['a', String.raw`b \neq c`]],
])('%j in a width of %i breaks into %j', (text, maxWidth, lines) => {
  expect(
    label(text, { maxWidth }).lines.map((runs) =>
      runs.map((run) => run.text.replaceAll('\u00ad', '')).join(''),
    ),
  ).toEqual(lines);
});
