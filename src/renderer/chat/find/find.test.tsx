import { afterEach, expect, test, vi } from 'vitest';
import { prompt, question, reply, sent, TABLE_TEXT } from '../rows/testing/sampleEntries.ts';
import { createFindHighlighter } from './findHighlighter.ts';
import { findMatches, NO_MATCHES } from './findMatches.ts';

afterEach(() => vi.unstubAllGlobals());

test('hits are counted row by row, in what the rows show', () => {
  const entries = [
    prompt('a', { content: '**Pl**um [link](https://plum.example)' }),
    reply('b', {}, TABLE_TEXT),
    sent('c', { type: 'email-draft', draft: { subject: 'Plum', body: 'plum' } }),
    sent('d', { type: 'slack-draft', draft: { subject: 'Plum', body: '' } }),
    question('e'),
  ];
  const hitsOf = (query: string) =>
    findMatches(entries, query, 'en').byEntry.map(({ rowKey, hits }) => `${rowKey} ${hits}`);
  expect(hitsOf('PLUM')).toEqual(['a 1', 'b 1', 'b:run:1 1', 'c 2']);
  expect(hitsOf('apples')).toEqual(['e 1']);
  expect(findMatches(entries, ' ', 'en')).toBe(NO_MATCHES);
});

test('highlights follow the text, and the current one is brought into view once a step', async () => {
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
