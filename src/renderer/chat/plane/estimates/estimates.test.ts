import { expect, test } from 'vitest';
import { sent } from '../../rows/testing/sampleEntries.ts';
import { questionHeight } from './entryHeights.ts';
import { measuredPart } from '../../scroller/measuring/measuredPart.ts';
import { createGeometryMemory } from './geometryMemory.ts';
import { draftCardHeight } from './requests/draftCardHeight.ts';
import { createTextMeasurer } from './textMeasurer.ts';

const font = { font: 'any', letterSpacingPx: 0 };
const segmenter = new Intl.Segmenter('en', { granularity: 'word' });
const measurer = createTextMeasurer({
  widthOf: (text) => 10 * [...new Intl.Segmenter().segment(text)].length,
  wordSegmenter: () => segmenter,
  linkLeadPx: 20,
});

test.each([
  ['', 1],
  ['one\n', 1],
  ['one\n\ntwo', 3],
  ['one three     ', 1],
  ['one, three!', 2],
  ['a well-known', 2],
  ['a abcdefghijklmnopqrstu', 4],
  ['👍🏽'.repeat(11), 2],
  ['一 二三四五六七八九十', 2],
  ['one \ufffclink\ufffc', 1],
  ['one \ufffclinks\ufffc', 2],
])('%j takes %i lines of ten letters', (text, lines) => {
  expect(measurer.lineCount(text, 100, font, font)).toBe(lines);
});

const retained = (rowCount: number) => {
  const ids = Array.from({ length: rowCount }, (_, index) => `row-${index}`);
  return {
    geometry: ids.map((rowId) => ({
      rowId,
      revision: 1,
      epochId: 'e:600',
      parts: [measuredPart('body', 40)],
    })),
    signatures: new Map(ids.map((rowId) => [rowId, { revision: 1, baseSignature: rowId }])),
  };
};
const anyWidth = { id: 'e', contentWidthPx: 0 };

test('the memory drops the oldest conversations, and one that is over the budget by itself', () => {
  const memory = createGeometryMemory({ conversationCap: 2, rowBudget: 5 });
  const sizes = () => ['a', 'b', 'c'].map((key) => memory.join(key, anyWidth).size);
  for (const key of ['a', 'b', 'c']) memory.retain(key, retained(2));
  expect(sizes()).toEqual([0, 2, 2]);
  memory.retain('c', retained(4));
  expect(sizes()).toEqual([0, 0, 4]);
  memory.retain('c', retained(6));
  expect(sizes()).toEqual([0, 0, 0]);
});

test('heights of another width count only while the width is unknown', () => {
  const memory = createGeometryMemory({ conversationCap: 1, rowBudget: 5 });
  memory.retain('a', retained(1));
  expect(memory.join('a', { id: 'e:600', contentWidthPx: 600 }).get('row-0')?.committedPx).toBe(40);
  expect(memory.join('a', { id: 'e:500', contentWidthPx: 500 }).size).toBe(0);
});

test.each([
  ['its options', 5, {}, 28 + 22 + 5 * 36],
  ['its one answer', 5, { respondedValue: 'Monday' }, 28 + 22 + 36],
  [
    'its text alone once the answer stands below',
    5,
    { respondedValue: 'Monday', respondedValueEchoed: true },
    22,
  ],
])('a question takes the room of %s', (_, count, fields, px) => {
  const options = Array.from({ length: count }, () => ({ label: 'Monday' }));
  const entry = sent('q', { type: 'widget', widget: { prompt: 'Which day?', options } });
  expect(questionHeight({ ...entry, ...fields }, null, true)).toBe(px);
});

test('a draft’s card is higher where the words of its buttons need two lines', () => {
  const entry = sent('d', { type: 'slack-draft', draft: { target: '#garden', body: 'Hi' } });
  const draftFooter = { send: 60, sendMessage: 110, discard: 70, needsApproval: 130, disableDrafts: 180 };
  const heightWith = (needsApproval: number) =>
    draftCardHeight(entry, { rowWidthPx: 400, draftFooter: { ...draftFooter, needsApproval } }) ?? 0;
  expect(heightWith(230) - heightWith(130)).toBe(40);
});
