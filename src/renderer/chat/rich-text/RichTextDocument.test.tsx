import { expect, test } from 'vitest';
import { mountProse } from '../markdown/testing/mountProse.tsx';
import { RichTextDocument } from './RichTextDocument.tsx';

test('draws marks from the outside in, references as chips, and no link that the app may not open', async () => {
  const link = (href: string) => ({ type: 'link', attrs: { href } });
  const content = [
    { type: 'text', text: 'a', marks: [{ type: 'bold' }, link('https://a.test')] },
    { type: 'text', text: 'b', marks: [link('javascript:alert(1)')] },
    { type: 'mention', attrs: { id: 'bot-1', label: 'Juniper' } },
    { type: 'prReference', attrs: { prNumber: 7, title: 'Fix', url: 'file:///bin/sh' } },
    { type: 'todoReference', attrs: {} },
  ];
  const doc = { type: 'doc', content: [{ type: 'heading', attrs: { level: 5 }, content }] };
  const { container } = await mountProse(<RichTextDocument doc={doc} />);
  expect(container.querySelector('h3')?.textContent).toBe('abJuniper#7 Fix');
  expect(container.querySelectorAll('a, [data-tamb-copy-url]')).toHaveLength(1);
  expect(container.querySelector('strong > a')).not.toBeNull();
});

test.each([
  [['https://bank.test'], 'https://evil.test/', 'https://evil.test/'],
  [['https://', 'bank.test'], 'https://evil.test/', 'https://evil.test/'],
  [['\u200bwww.bank.test'], 'https://bank.test@evil.test/', 'https://evil.test/'],
  [['www.bank.test'], 'http://www.bank.test', 'www.bank.test'],
  [['my ', 'bank'], 'https://bank.test/', 'my bank'],
])('a link labelled %j that leads to %s reads %s', async (pieces, href, shown) => {
  const content = pieces.map((text) => ({ type: 'text', text, marks: [{ type: 'link', attrs: { href } }] }));
  const doc = { type: 'doc', content: [{ type: 'paragraph', content }] };
  expect((await mountProse(<RichTextDocument doc={doc} />)).container.textContent).toBe(shown);
});

test('also links addresses that the editor hasn’t marked, without the punctuation around them', async () => {
  const text = 'See www.a.test, (https://b.test/c_(d)) and https://e.test/f?g.';
  const code = { type: 'text', text: 'https://h.test', marks: [{ type: 'code' }] };
  const doc = { type: 'doc', content: [{ type: 'paragraph', content: [{ type: 'text', text }, code] }] };
  const { container } = await mountProse(<RichTextDocument doc={doc} />);
  expect(container.textContent).toBe(text + code.text);
  expect([...container.querySelectorAll('a')].map(({ href }) => href)).toEqual([
    'https://www.a.test/',
    'https://b.test/c_(d)',
    'https://e.test/f?g',
  ]);
});
