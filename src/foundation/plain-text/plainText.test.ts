import { expect, test } from 'vitest';
import { markdownToPlainText } from './plainText.ts';

test.each([
  [
    '# Title\n\n\n> **bold** and _soft_, snake_case_name, 2 * 3 * 4, 2*3*4',
    'Title\n\nbold and soft, snake_case_name, 2 * 3 * 4, 2*3*4',
  ],
  ['- [x] one\n2. two\n---\n| a | b |\n|--|--|', '• one\n2. two\na · b'],
  ['````js\n**a**  <b>x</b>\n```\n````\n*b*', '**a**  <b>x</b>\n```\nb'],
  ['``` a`b\n*c*', '``` a`b\nc'],
  ['a\n\n    *code*', 'a\n\n    *code*'],
  ['- a\n\n    *more*', '• a\n\nmore'],
  ['\\`*a*` and\n\n*b* `` `c` ``', '`a` and\n\nb `c`'],
  ['<b>x</b> List<i> <u>y</u><br>z <foo>q</foo> &lt;b&gt;', 'x List<i> y\nz <foo>q</foo> <b>'],
  [
    '[a](https://x.example/_a_(b) "t") [x.example](https://x.example/) <https://y.example/*a*>',
    'a https://x.example/_a_(b) https://x.example/ https://y.example/*a*',
  ],
  ['**https://x.example/_a_**', 'https://x.example/_a_'],
  ['`a` \uE0000\uE001', 'a 0'],
  [
    '[the guide][1], [2] and a[3]\n\n[1]: https://x.example "T"\n[2]: <y>\n\na\n[3]: b',
    'the guide, 2 and a[3]\n\na\n[3]: b',
  ],
  [
    'At noon.[^1][^b] Not [^0-9].\n\n[^1]: The *table*\n[^b]: A book',
    'At noon. Not [^0-9].\n\nThe table\nA book',
  ],
])('the plain text of %j, in lines', (markdown, text) =>
  expect(markdownToPlainText(markdown, 999, 'lines').text).toBe(text),
);

test('one line keeps labels and reports what it dropped', () => {
  expect(markdownToPlainText('- [![cat](c.png)](https://x.example)\n- `a\n b`', 99)).toEqual({
    text: 'cat a b',
    droppedUrls: ['c.png', 'https://x.example'],
  });
});

test('a link that ends a line of prose may lose its label', () => {
  const markdown = '[a](https://a.example) or [b](https://b.example).\n- [c](https://c.example)';
  expect(markdownToPlainText(markdown, 999, 'lines', { dropLineEndLinkLabels: true }).text).toBe(
    'a https://a.example or https://b.example.\n• c https://c.example',
  );
});

test.each([
  ['ab😀', 3, 'ab…'],
  ['see [this](https://x.example)', 15, 'see this…'],
  ['# Title', 2, ''],
  ['[the guide][1] and more\n\n[1]: https://x.example', 18, 'the guide and…'],
  ['At noon.[^1][^2] Home.', 14, 'At noon.…'],
  ['run `ls` and `npm test` now', 17, 'run ls and npm…'],
])('%j cut to %i reads %j', (markdown, limit, text) =>
  expect(markdownToPlainText(markdown, limit).text).toBe(text),
);
