import { expect, test } from 'vitest';
import { wholeParagraphOf } from './wholeParagraph.ts';

const written = 'The rent:\npay <i class="tamb-formula">L</i> in May\nand <i>all</i> in June';

// The offsets between which the browser selects. It takes the formula for the end of a paragraph.
test.each([
  ['a line without a formula', 'pre-wrap', [0, 10], 'The rent:\n'],
  ['the words before a formula', 'pre-wrap', [10, 14], 'pay L in May\n'],
  ['the words behind a formula', 'pre-wrap', [14, 23], 'pay L in May\n'],
  ['the last line', 'pre-wrap', [23, 38], 'and all in June'],
  ['several lines', 'pre-wrap', [0, 23], undefined],
  ['words before a formula, in flowing text', 'normal', [0, 14], 'The rent:\npay L in May\nand all in June'],
])('what three clicks on %s select', (_, whiteSpace, [from, to], whole) => {
  document.body.innerHTML = `<style>i { display: inline }</style><p style="white-space: ${whiteSpace}">${written}</p>`;
  const texts = document.createTreeWalker(document.querySelector('p')!, NodeFilter.SHOW_TEXT);
  const selected = new Range();
  for (let at = 0; texts.nextNode(); at += texts.currentNode.textContent!.length) {
    const [start, end] = [from! - at, to! - at];
    const { length } = texts.currentNode.textContent!;
    if (start >= 0 && start < length) selected.setStart(texts.currentNode, start);
    if (end > 0 && end <= length) selected.setEnd(texts.currentNode, end);
  }
  expect(wholeParagraphOf(selected)?.toString()).toBe(whole);
});
