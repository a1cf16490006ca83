import type { Tokens } from 'marked';
import { expect, test } from 'vitest';
import { headingSlug } from '../headingAnchors.ts';
import { escapeLinkTexts } from './linkTexts.ts';
import { writeListItem } from './listItem.ts';
import { fixMarkDelimiters } from './markDelimiters.ts';
import { splitMarkdownSegments } from './segments.ts';
import { writeAlignmentRow } from './table.ts';
import { createEditorMarkdownTokenizer } from './tokenizer.ts';

test.each([
  ['**bold `code**` rest', '**bold `code`** rest'],
  ['~~gone [text~~](https://a.example)', '~~gone [text](https://a.example)~~'],
  ['_see ![alt_](a.png)', '_see ![alt](a.png)_'],
  ['++under `code++`', '++under `code`++'],
  ['c++ `a++`', 'c++ `a++`'],
  ['**bold** and `code`', '**bold** and `code`'],
])('%s closes its mark outside of code and links', (written, fixed) => {
  expect(fixMarkDelimiters(written)).toBe(fixed);
});

test('brackets around a link are escaped, unless code stands there', () => {
  const link = '](https://a.example)';
  expect(escapeLinkTexts(`a [b] [c [d]${link} e]`, 'https://a.example')).toBe(
    `a \\[b\\] [c \\[d\\]${link} e\\]`,
  );
  expect(escapeLinkTexts(`\`a\` [c${link}`, 'https://a.example')).toBeNull();
  expect(escapeLinkTexts('no link', 'https://a.example')).toBeNull();
});

const texts: Record<string, string> = {
  one: 'One',
  code: '```\nx\n\ny\n```',
  two: 'Two\nlines',
  blank: ' One',
};
test.each([
  ['- ', ['empty', 'code'], '- ```\n  x\n\n  y\n  ```'],
  ['10. ', ['one', 'code', 'two'], '10. One\n    ```\n    x\n\n    y\n    ```\n\n    Two\n    lines'],
  ['* ', ['empty'], '*'],
  ['- ', ['blank', 'two'], '- One\n\n  Two\n  lines'],
])('writes an item that begins with “%s” and holds %j', (prefix, children, written) => {
  const content = children.map((name) =>
    name === 'code'
      ? { type: 'codeBlock', content: [], attrs: { name } }
      : { type: 'paragraph', attrs: { name }, content: name === 'empty' ? [] : [{ type: 'text' }] },
  );
  const renderChildren = (nodes: unknown) => texts[(nodes as typeof content)[0]!.attrs.name] ?? '';
  expect(writeListItem({ type: 'listItem', content }, { renderChildren }, prefix)).toBe(written);
});

test('a column’s alignment mark replaces a hyphen, so that its width stays', () => {
  const table = '| a | b | c | d |\n| --- | --- | --- | ----- |\n| 1 | 2 | 3 | 4 |';
  expect(writeAlignmentRow(table, ['left', 'center', null, 'right']).split('\n')[1]).toBe(
    '| :-- | :-: | --- | ----: |',
  );
});

test('a text is split only between blocks, and nothing is lost', () => {
  const sizes = { firstSegmentChars: 1, minSegmentChars: 1, maxSegmentChars: 1 };
  const whole = [
    '```sh\n# no heading\n\ntext\n```',
    '<!--\n# hidden\n\n-->',
    '- one\n\n  two\n\n- three',
    '| a |\n|---|\n| 1 |',
  ];
  for (const block of whole) expect(splitMarkdownSegments(block, sizes)).toEqual([block]);
  const text = `${whole.join('\n\n')}\n\n# Next\ntext\n`;
  expect(splitMarkdownSegments(text, sizes).join('\n')).toBe(text);
  expect(splitMarkdownSegments(text, sizes).at(-1)).toBe('# Next\ntext\n');
});

test.each(['これは**「重要」**です。', '**注意：**売上は**12.5%**です', '**한국어(韓國語)**는'])(
  'all stars in “%s” are read as bold, even without spaces around them',
  (text) => {
    const [line] = createEditorMarkdownTokenizer().lexer(text) as [Tokens.Paragraph];
    for (const { type, raw } of line.tokens) expect(raw.includes('*')).toBe(type === 'strong');
  },
);

test('single stars after words stay text, even right before a bracket', () => {
  const text = '姓名*（必填） 电话*（必填）';
  const [line] = createEditorMarkdownTokenizer().lexer(text) as [Tokens.Paragraph];
  expect(line.tokens).toMatchObject([{ type: 'text', text }]);
});

test.each([
  ['詳しくは https://example.com/a。次へ', 'https://example.com/a'],
  ['שלח ל-ada@example.com.', 'mailto:ada@example.com'],
])('a bare address in a sentence is found even without spaces around it: %s', (text, href) => {
  const [line] = createEditorMarkdownTokenizer().lexer(text) as [Tokens.Paragraph];
  expect(line.tokens).toContainEqual(expect.objectContaining({ type: 'link', href }));
});

test('an editor’s markdown extensions apply only to that editor, and not inside marks', () => {
  const tokenizer = createEditorMarkdownTokenizer();
  const mention = {
    name: 'mention',
    level: 'inline' as const,
    start: (text: string) => text.indexOf('@'),
    tokenizer(text: string) {
      const raw = /^@\w+/.exec(text)?.[0];
      return raw ? { type: 'mention', raw, textInsideMarks: true } : undefined;
    },
  };
  tokenizer.use({ extensions: [mention] });
  const typesOf = (text: string, { lexer } = tokenizer) =>
    JSON.stringify(lexer(text), (key, value: unknown) =>
      key === 'raw' || key === 'text' ? undefined : value,
    );
  expect(typesOf('@tom')).toContain('mention');
  expect(typesOf('**@tom**')).not.toContain('mention');
  expect(typesOf('@tom', createEditorMarkdownTokenizer())).not.toContain('mention');
  expect(() => tokenizer.use({ gfm: false })).toThrow(TypeError);
  expect(() => tokenizer.use({ extensions: [{ ...mention, renderer: () => '' }] })).toThrow(TypeError);
});

test('a long text isn’t searched anew for each of its paragraphs', () => {
  const tokenizer = createEditorMarkdownTokenizer();
  let searched = 0;
  const start = (text: string) => void (searched += text.length);
  tokenizer.use({ extensions: [{ name: 'note', level: 'block', start, tokenizer: () => undefined }] });
  const text = 'Some words\n\n'.repeat(100);
  tokenizer.lexer(text);
  expect(searched).toBeGreaterThan(0);
  expect(searched).toBeLessThan(text.length);
});

test.each([
  [' Hello, World! ', 'hello-world'],
  ['What it costs — 2027', 'what-it-costs--2027'],
  ['价格：一览', encodeURI('价格一览')],
  ['- snake_case -', 'snake_case'],
])('the slug of the heading “%s”', (heading, slug) => {
  expect(headingSlug(heading)).toBe(slug);
});
