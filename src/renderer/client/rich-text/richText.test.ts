import { expect, test } from 'vitest';
import { mentionHandlesOf, splitMentionCandidates, splitMentionRuns } from './mentionRuns.ts';
import { appendNodeToRichTextDoc, appendSelectionsToRichText, promptTextOf } from './promptDocument.ts';
import { readCanvasReference, readReferenceHtml, referenceHtmlAttributes } from './referenceNodes.ts';
import { parseRichTextDoc } from './richTextDoc.ts';
import { singleLinkParagraph } from './singleLink.ts';

const docOf = (...content: object[]) =>
  JSON.stringify({ type: 'doc', content: [{ type: 'paragraph', content }] });
const words = (text: string, ...marks: unknown[]) => ({ type: 'text', text, marks });
const link = { type: 'link', attrs: { href: 'https://a.test/' } };

test('a stored document loses unknown fields and unset attributes', () => {
  const stored = docOf({ type: 'quoteReference', own: 1, attrs: { quote: 'q', title: null, other: 1 } });
  expect(JSON.stringify(parseRichTextDoc(stored))).toBe(
    docOf({ type: 'quoteReference', attrs: { quote: 'q' } }),
  );
});

test.each([
  ['no JSON', '{'],
  ['a bad mark', docOf(words('a', 'bold'))],
  ['a bad attribute', docOf({ type: 'prReference', attrs: { prNumber: 0 } })],
  ['endless depth', `${'{"type":"doc","content":['.repeat(20_000)}${']}'.repeat(20_000)}`],
])('%s reads as a document without content', (_, stored) =>
  expect(parseRichTextDoc(stored)).toEqual({ type: 'doc' }),
);

test.each([
  [[words('https://a.test'), words(' ')], 'https://a.test/'],
  [[words('two words', link)], 'https://a.test/'],
  [[words('https://a.test/ more')], null],
  [[words('https://a.test/ more', link)], null],
  [[words('https://a.test', { type: 'code' })], null],
])('finds a paragraph’s single link, case %#', (content, target) =>
  expect(singleLinkParagraph(docOf(...content))).toBe(target),
);

test('selections are appended to the stored document, or else to the prompt', () => {
  const appended = (richText?: string, prompt = 'a\n\nb') =>
    promptTextOf(
      parseRichTextDoc(appendSelectionsToRichText(richText, prompt, [{ label: 'X' }, { label: 'Y' }]) ?? ''),
    );
  expect([appended(undefined, ''), appended(docOf(), '')]).toEqual(['X Y', 'X Y']);
  expect([appended(), appended('[]')]).toEqual(['a\n\nb\nX Y', 'a\n\nb\nX Y']);
  const stored = docOf(
    { type: 'mention', attrs: { label: 'Ann' } },
    { type: 'quoteReference', attrs: { quote: 'q\nr' } },
    words(' why?'),
  );
  expect(appended(stored)).toBe('@Ann\n> q\n> r\nwhy?\nX Y');
});

test.each([
  ['an empty draft', {}, ['X']],
  ['lines', { prompt: 'a\n\nb ' }, ['a', '', 'b X']],
  ['a document', { richText: docOf(words('c ')), prompt: 'c ' }, ['c X']],
  [
    'a document that ends with a list',
    { richText: JSON.stringify({ type: 'doc', content: [{ type: 'bulletList', content: [] }] }) },
    ['', 'X'],
  ],
  ['a broken document', { richText: '{"content":1}', prompt: 'd ' }, ['d X']],
])('a reference is appended to the last line of %s', (_, draft, lines) => {
  const node = { type: 'text', text: 'X' };
  const doc = parseRichTextDoc(appendNodeToRichTextDoc({ prompt: '', ...draft, node }));
  expect(doc.content?.map((block) => promptTextOf(block))).toEqual(lines);
});

const linked = (text: string, href = 'https://a.test/tea') => words(text, { type: 'link', attrs: { href } });
const comment = { label: 'Peas', sourceFile: 'beds.tsx', note: 'two rows', selection: 'Peas' };

test.each([
  [linked('the menu '), '[the menu](https://a.test/tea) '],
  // Typed addresses, also those that were changed later.
  [linked('www.a.test/tea, please'), 'www.a.test/tea, please'],
  [linked('https://a.test/milk'), 'https://a.test/milk'],
  [linked('ann@a.test', 'mailto:ann@a.test'), 'ann@a.test'],
  [{ type: 'canvasSelection', attrs: comment }, '“two rows” (Peas, beds.tsx)'],
  [{ type: 'reviewItemReference', attrs: { id: '7', label: 'Tea' } }, 'Tea (review item 7)'],
])('the prompt spells out links and references for the Bot, case %#', (node, prompt) =>
  expect(promptTextOf(parseRichTextDoc(docOf(node)))).toBe(prompt),
);

test('a reference comes back from its HTML form', () => {
  const html = referenceHtmlAttributes('prReference', { prNumber: 7, title: null, url: 'u' });
  expect(readReferenceHtml('prReference', { getAttribute: (name) => html[name] ?? null })).toEqual({
    prNumber: 7,
    url: 'u',
  });
});

test('a canvas reference may have no store, but not an invalid one', () => {
  const read = (storeId: string) =>
    readCanvasReference({ type: 'canvasReference', attrs: { canvasId: 'Plan', storeId } });
  expect([read(''), read('nonsense')]).toEqual([{ canvasId: 'plan', storeId: null, title: '' }, undefined]);
});

test('mentions take the longest handle, and an id only where it names one member', () => {
  const handles = mentionHandlesOf([
    { id: '1', name: 'Ann Lee' },
    { id: '2', name: 'Ann Roe' },
  ]);
  expect(splitMentionRuns('İİ @ANN lee, @ann x@ann @anna', handles!)).toEqual([
    { kind: 'text', value: 'İİ ' },
    { kind: 'mention', label: 'ANN lee', id: '1' },
    { kind: 'text', value: ', ' },
    { kind: 'mention', label: 'ann' },
    { kind: 'text', value: ' x@ann @anna' },
  ]);
  expect(splitMentionCandidates('@everyone go @Ann Lee, a@b.c')).toEqual([
    { kind: 'candidate', words: 'everyone' },
    { kind: 'text', value: ' go ' },
    { kind: 'candidate', words: 'Ann Lee' },
    { kind: 'text', value: ', a@b.c' },
  ]);
  expect(splitMentionCandidates('@José, @Зоя')).toEqual([
    { kind: 'candidate', words: 'José' },
    { kind: 'text', value: ', ' },
    { kind: 'candidate', words: 'Зоя' },
  ]);
});
