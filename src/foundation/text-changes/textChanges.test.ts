import { expect, test } from 'vitest';
import { diffSequences } from './diffSequences.ts';
import { linesOf, mergeTexts, type TextVersions, wordsOf } from './mergeTexts.ts';

test('a diff turns any text into any other, and is as small as possible', () => {
  const letters = 'abc';
  let seed = 7;
  const random = (below: number) => (seed = (seed * 48271) % 2147483647) % below;
  const sequence = () => Array.from({ length: random(12) }, () => letters[random(3)]!);
  for (let round = 0; round < 500; round++) {
    const [before, after] = [sequence(), sequence()];
    const result = [...before];
    for (const { from, to, newFrom, newTo } of diffSequences(before, after).reverse())
      result.splice(from, to - from, ...after.slice(newFrom, newTo));
    expect(result, `${before.join('')} to ${after.join('')}`).toEqual(after);
  }
  expect(diffSequences('the cat sat'.split(''), 'the hat sat'.split(''))).toEqual([
    { from: 4, to: 5, newFrom: 4, newTo: 5 },
  ]);
});

const both = ({ mine, theirs }: TextVersions) => `<${theirs}|${mine}>`;
test.each([
  ['both changed other lines', 'a\nb\nc\n', 'A\nb\nc\n', 'a\nb\nC\n', 'A\nb\nC\n'],
  ['both made the same change', 'a\nb', 'a\nc', 'a\nc', 'a\nc'],
  ['one deleted a line and the other added one', 'a\nb\nc', 'a\nc', 'a\nb\nc\nd', 'a\nc\nd'],
  ['one deleted what the other changed', 'a\nb\nc', 'a\nc', 'a\nB\nc', 'a\n<B\n|>c'],
  ['both changed one line', 'a\nb\nc', 'a\n1\nc', 'a\n2\nc', 'a\n<2\n|1\n>c'],
  ['both added at the same place', 'a\n', 'a\n1\n', 'a\n2\n', 'a\n<2\n|1\n>'],
  ['one changed the line below an insertion', 'a\nb\n', 'a\nn\nb\n', 'a\nB\n', 'a\nn\nB\n'],
])('merges lines when %s', (_, base, mine, theirs, merged) => {
  expect(mergeTexts({ base, mine, theirs }, linesOf, both)).toBe(merged);
});

test('changes by two people to different words of one line are merged', () => {
  const versions = {
    base: 'We take four posters.',
    mine: 'We take six posters.',
    theirs: 'We bring four posters.',
  };
  expect(mergeTexts(versions, wordsOf, both)).toBe('We bring six posters.');
});
