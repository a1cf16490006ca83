import { expect, test } from 'vitest';
import { recordsOfHtml } from './docxRecords.ts';

const text = (value: string) => ({ kind: 'text', value });

test.each([
  [
    '<div>a<section><em>b</em></section></div>',
    [text('a'), { kind: 'element', tag: 'em', children: [text('b')] }],
  ],
  [
    '<a href="javascript:alert(1)" onclick="alert(1)">a</a>',
    [{ kind: 'link', href: null, children: [text('a')] }],
  ],
  [
    '<a href="https://example.com">a</a>',
    [{ kind: 'link', href: 'https://example.com', children: [text('a')] }],
  ],
  ['<img src="https://example.com/seen" alt="a">', [{ kind: 'image', src: null, alt: 'a' }]],
  ['<img src="data:image/svg+xml;base64,AA">', [{ kind: 'image', src: null, alt: null }]],
  ['<img src="data:image/png;base64,AA">', [{ kind: 'image', src: 'data:image/png;base64,AA', alt: null }]],
  ['<script>alert(1)</script><style>p{}</style><!-- a -->', []],
  ['<svg><a href="x"><text>a</text></a></svg>', [{ kind: 'link', href: null, children: [text('a')] }]],
])('%s is reduced to what may be shown', (html, records) => {
  expect(recordsOfHtml(html)).toEqual(records);
});

test('cells keep their spans, within reason', () => {
  const [table] = recordsOfHtml('<table><tr><td colspan="2" rowspan="99999">a</td></tr></table>');
  expect(JSON.stringify(table)).toContain('"tag":"td","colSpan":2,"rowSpan":1');
});
