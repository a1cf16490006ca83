import { expect, test } from 'vitest';
import { mountProse } from '../markdown/testing/mountProse.tsx';
import { TranscriptMarkdown } from '../markdown/TranscriptMarkdown.tsx';
import { plainWordsOf } from './copiedText.ts';
import { copySelectionAsMarkdown } from './copySelection.ts';

async function copied(
  content: string,
  select = (range: Range, root: Element) => range.selectNodeContents(root),
) {
  const { container } = await mountProse(
    <TranscriptMarkdown content={content} promoteStandaloneLinks={false} />,
  );
  const range = document.createRange();
  select(range, container);
  return copySelectionAsMarkdown(range, container);
}

test.each([
  ['## Plan\n\n**bold** *it* ~~no~~ `` `a `` \\(x\\) @Juniper\nnext'],
  ['[a](https://a.test/) https://a.test/long/path?q=1'],
  ['3. a\n   - [x] b\n4. c'],
  ['> a\n> \n> b\n\n---'],
  ['````js\n```\nb\n````', '````\n```\nb\n````'],
  ['| a | b |\n|-|-|\n| | x<br>y |', 'a\tb\n\tx y'],
  ['https://github.com/o/r/pull/7', '[r#7](https://github.com/o/r/pull/7)'],
  ['£5[^n] on the 1<sup>st</sup>, 10<sup>-3</sup>\n\n[^n]: net', '£5¹ on the 1st, 10⁻³\n\n1. net'],
  ['Up 4%<sup>[2](https://a.test)</sup>', 'Up 4%[²](https://a.test/)'],
])('copies %j', async (content, markdown = content) => {
  expect((await copied(content))?.markdown).toBe(markdown);
});

test('a copied mention keeps whom it means, for the composer', async () => {
  const result = await copied('Ask @everyone');
  expect(result?.markdown).toMatch(/^Ask @everyone$/i);
  expect(result?.html).toContain('data-id="everyone"');
});

test('a selection that begins within a list keeps its numbers and line breaks', async () => {
  const result = await copied('1. one\n2. two\n3. three\n   more', (range, root) => {
    const [, second, third] = [...root.querySelectorAll('p')].map(({ firstChild }) => firstChild!);
    range.setStart(second!, 1);
    range.setEnd(third!, 8);
  });
  expect(result).toEqual({
    markdown: '2. wo\n3. three\n   mo',
    html: '<ol start="2"><li><p>wo</p></li><li><p>three<br>mo</p></li></ol>',
  });
});

test('a file is copied as plain text, with a line for each row of a table', () => {
  const { body } = new DOMParser().parseFromString(
    '<h1>Who</h1><ul><li><p>a <b>b</b></p></li><li>c<br>d</li></ul><table><tr><td><p>1</p><p>2</p></td><td></td></tr><tr><td>3</td><td><p>4</p></td></tr></table><p>End</p>',
    'text/html',
  );
  expect(plainWordsOf(body)).toBe('Who\n\na b\nc\nd\n\n1 2\t\n3\t4\n\nEnd');
});
