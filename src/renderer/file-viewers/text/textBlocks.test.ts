import { expect, test } from 'vitest';
import { buildTextBlocks } from './textBlocks.ts';

const lines = (count: number, widest: Record<number, string> = {}) =>
  Array.from({ length: count }, (_, index) => `${widest[index] ?? 'ab'}\n`).join('');

const shapeOf = (text: string) =>
  buildTextBlocks(text).map(({ lineCount, isWidestLine }) => (isWidestLine ? 'widest' : lineCount));

test.each([
  ['an empty text', '', []],
  ['one line without an end', 'ab', ['widest']],
  ['a whole group, of whose equal lines the first is the widest', lines(200), ['widest', 199]],
  ['a group and one more line', lines(201), ['widest', 199, 1]],
  ['a wide line amid its group', lines(210, { 5: 'abcd' }), [5, 'widest', 194, 10]],
  [
    'a text whose widest line the font decides',
    lines(300, { 3: 'a'.repeat(7), 250: '海'.repeat(5) }),
    [3, 'widest', 196, 50, 'widest', 49],
  ],
  ['a tab', lines(9, { 1: 'abcde', 6: 'a\tb' }), [6, 'widest', 2]],
])('%s is cut into blocks', (_, text, shape) => {
  expect(shapeOf(text)).toEqual(shape);
  expect(
    buildTextBlocks(text)
      .map((block) => block.text)
      .join(''),
  ).toBe(text);
});
