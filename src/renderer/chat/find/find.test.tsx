import { afterEach, expect, test, vi } from 'vitest';
import { prompt, question, reply, sent, TABLE_TEXT } from '../rows/testing/sampleEntries.ts';
import { createFindHighlighter, SKIPPED_IN_FILES, textNodesOf } from './findHighlighter.ts';
import { findMatches, NO_MATCHES } from './findMatches.ts';

afterEach(() => vi.unstubAllGlobals());

/** Its row says the word three times: in the link, in the comment, and where that stands. */
const writtenAsh = JSON.stringify({
  type: 'doc',
  content: [
    {
      type: 'paragraph',
      content: [
        { type: 'text', text: 'ash', marks: [{ type: 'link', attrs: { href: 'https://ash.test' } }] },
        { type: 'canvasSelection', attrs: { label: 'ash', note: 'ash', sourceFile: 'ash.tsx' } },
      ],
    },
  ],
});

test('hits are counted row by row, in what the rows show', () => {
  const entries = [
    prompt('a', { content: '**Pl**um [link](https://plum.example)' }),
    reply('b', {}, TABLE_TEXT),
    sent('c', { type: 'email-draft', draft: { subject: 'Plum', body: 'plum' } }),
    sent('d', { type: 'slack-draft', draft: { subject: 'Plum', body: '' } }),
    question('e'),
    reply('f', {}, 'See https://github.com/o/pear/pull/7, https://a.test/pear and \\(pear\\) `$$pear$$`'),
    sent('g', { type: 'slack-draft', draft: { body: 'pear' } }, { draftSendState: 'sent' }),
    reply('h', {}, 'www.fig.test and [https://fig.test](https://other.test)'),
    reply('i', {}, 'An oak, 2 m[^1]\n\n[^1]: Oaks\n\nhttps://oak.test/a'),
    prompt('l', { content: '[ash](https://ash.test) “ash” (ash, ash.tsx)', richText: writtenAsh }),
    sent('j', { type: 'user-form', content: 'An elm', userForm: { title: 'Elm' } }),
    sent('k', {
      type: 'widget',
      widget: { prompt: 'Elm', order: { orderId: 'o', merchant: { name: 'Elm' } } },
    }),
  ];
  const hitsOf = (query: string) =>
    findMatches(entries, query, 'en').byEntry.map(({ rowKey, hits }) => `${rowKey} ${hits}`);
  expect(hitsOf('PLUM')).toEqual(['a 1', 'b 1', 'b:run:1 1', 'c 2']);
  expect(hitsOf('apples')).toEqual(['e 1']);
  expect([hitsOf('pear'), hitsOf('#7, a.test/'), hitsOf('http')]).toEqual([['f 2'], ['f 1'], []]);
  expect(hitsOf('ash')).toEqual(['l 3']);
  expect([hitsOf('fig'), hitsOf('www')]).toEqual([['h 1'], []]);
  // Cards say it in other words, which aren't counted.
  expect([hitsOf('oak'), hitsOf('1'), hitsOf('elm')]).toEqual([['i 2'], [], ['j:prompt 1']]);
  expect(findMatches(entries, ' ', 'en')).toBe(NO_MATCHES);
});

test('only counted hits are marked, and a text field is marked as a whole', () => {
  const highlights = new Map<string, Set<Range>>();
  vi.stubGlobal('CSS', { highlights });
  vi.stubGlobal('Highlight', class extends Set {});
  const root = document.createElement('div');
  root.innerHTML = `<p data-row-key="a" data-find-skip="">pear</p>
    <div data-row-key="b">pear<section data-find-skip="card">pear<textarea data-find-field=""></textarea></section></div>`;
  const field = root.querySelector('textarea')!;
  field.value = 'A pear';
  const highlighter = createFindHighlighter();
  const request = { query: 'pear', step: 1 };
  highlighter.paint(root, { ...request, current: { rowKey: 'b', occurrence: 1 } });
  expect([highlights.get('tamb-find')?.size, field.dataset['findMark']]).toEqual([1, 'current']);
  highlighter.paint(root, { ...request, current: { rowKey: 'b', occurrence: 0 } });
  expect([highlights.get('tamb-find-current')?.size, field.dataset['findMark']]).toEqual([1, 'hit']);
  field.after(' pear');
  root.querySelector('section')!.removeAttribute('data-find-skip');
  highlighter.paint(root, { ...request, current: { rowKey: 'b', occurrence: 2 } });
  expect(field.dataset['findMark']).toBe('current');
  highlighter.dispose();
  expect(field.hasAttribute('data-find-mark')).toBe(false);
});

test('highlights follow the text, and the current one is scrolled into view once per step', async () => {
  const highlights = new Map<string, Set<Range>>();
  vi.stubGlobal('CSS', { highlights });
  vi.stubGlobal('Highlight', class extends Set {});
  const scroll = vi.spyOn(Element.prototype, 'scrollIntoView');
  const painted = (name: string) => Array.from(highlights.get(name) ?? [], String);
  const root = document.createElement('div');
  root.innerHTML = '<p data-row-key="a"><time>aaa</time>İİ A<b>aa</b>a, AAA</p>';

  const highlighter = createFindHighlighter();
  const request = { query: 'aaa', current: { rowKey: 'a', occurrence: 1 } };
  highlighter.paint(root, { ...request, step: 1 });
  expect([painted('tamb-find'), painted('tamb-find-current')]).toEqual([['Aaa', 'AAA'], ['AAA']]);

  root.firstElementChild?.append(' aAa');
  await expect.poll(() => painted('tamb-find')).toEqual(['Aaa', 'AAA', 'aAa']);
  expect(scroll).toHaveBeenCalledOnce();
  // The step has scrolled to the start of the row.
  highlighter.paint(root, { ...request, step: 2 });
  expect(scroll).toHaveBeenCalledTimes(2);
  highlighter.dispose();
  expect(highlights.size).toBe(0);
});

test('a hit that couldn’t be scrolled to yet is brought into view a moment later', async () => {
  vi.stubGlobal('CSS', { highlights: new Map() });
  vi.stubGlobal('Highlight', class extends Set {});
  const root = document.createElement('div');
  root.innerHTML = '<p data-row-key="a">plum</p>';
  const hit = root.querySelector('p')!;
  let roomPx = 0;
  root.getBoundingClientRect = () => ({ top: 0, bottom: 600 }) as DOMRect;
  hit.getBoundingClientRect = () => ({ top: 900 - roomPx, bottom: 920 - roomPx }) as DOMRect;
  hit.scrollIntoView = vi.fn(() => {
    if (vi.mocked(hit.scrollIntoView).mock.calls.length === 3) roomPx = 400;
  });
  const highlighter = createFindHighlighter();
  highlighter.paint(root, { query: 'plum', current: { rowKey: 'a', occurrence: 0 }, step: 1 });
  await expect.poll(() => roomPx).toBe(400);
  await new Promise(requestAnimationFrame);
  expect(hit.scrollIntoView).toHaveBeenCalledTimes(3);
  highlighter.dispose();
});

test('in a file, a link is found by the name that it shows', () => {
  const root = document.createElement('p');
  root.innerHTML = `See <span data-find-field="your usage">Usage</span><b data-find-skip="">Copy</b>`;
  const read = (...skipped: string[]) => [...textNodesOf(root, ...skipped)].map(({ data }) => data).join('');
  expect([read(SKIPPED_IN_FILES), read()]).toEqual(['See Usage', 'See ']);
});
