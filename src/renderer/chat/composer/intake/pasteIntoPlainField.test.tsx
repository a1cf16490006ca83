import { expect, test, vi } from 'vitest';
import { pasteIntoPlainField } from './pasteIntoPlainField.ts';

test('a plain field gets the addresses behind pasted words, each in its place', () => {
  const clipboardData = new DataTransfer();
  clipboardData.setData('text/plain', 'Where? here, there or at https://a.test/me…\nhere');
  clipboardData.setData(
    'text/html',
    `Where? <a href="https://a.test/1">here</a>, there or at
     <a href="https://a.test/menu">https://a.test/me…</a><p><a href="https://a.test/2">here</a></p>`,
  );
  const insert = vi.fn();
  Object.assign(document, { execCommand: insert });
  pasteIntoPlainField(new ClipboardEvent('paste', { clipboardData }), () => {});
  const text = 'Where? [here](https://a.test/1), there or at https://a.test/menu\n[here](https://a.test/2)';
  expect(insert.mock.lastCall).toEqual(['insertText', false, text]);
});
