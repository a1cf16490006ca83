import { expect, test, vi } from 'vitest';
import { pasteIntoPlainField } from './pasteIntoPlainField.ts';

test.each([
  [
    'Where? here, there or at https://a.test/me…\nhere & there',
    `Where? <a href="https://a.test/1">here</a>, there or at
     <a href="https://a.test/menu">https://a.test/me…</a><p><a href="https://a.test/2">here &amp;
     there</a></p>`,
    'Where? [here](https://a.test/1), there or at https://a.test/menu\n[here &amp; there](https://a.test/2)',
  ],
  // As a part of a Bot's message is copied.
  ['See [here](https://a.test/1)', 'See <a href="https://a.test/1">here</a>', undefined],
])(
  'pasting into a plain field keeps the addresses behind linked words, each in its place, once',
  (plain, html, written) => {
    const clipboardData = new DataTransfer();
    clipboardData.setData('text/plain', plain);
    clipboardData.setData('text/html', html);
    const insert = vi.fn();
    Object.assign(document, { execCommand: insert });
    pasteIntoPlainField(new ClipboardEvent('paste', { clipboardData }), () => {});
    expect(insert.mock.lastCall?.[2]).toBe(written);
  },
);
