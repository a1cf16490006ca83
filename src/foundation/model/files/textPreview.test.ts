import { expect, test } from 'vitest';
import { textPreviewOf } from './textPreview.ts';

test.each([
  ['UTF-8', [0x4a, 0xc3, 0xb6], 'Jö'],
  ['UTF-8 with a damaged letter', [0xc3, 0xb6, 0xc3, 0xb6, 0xc3, 0x21], 'öö\ufffd!'],
  ['Windows-1252', [0x4a, 0xf6, 0x72], 'Jör'],
  ['UTF-16', [0xff, 0xfe, 0x4a, 0, 0xf6, 0], 'Jö'],
])('a text in %s keeps its letters', (_, bytes, text) => {
  expect(textPreviewOf(new Uint8Array(bytes), bytes.length)).toMatchObject({ kind: 'text', text });
});

test('a character that the cut has halved is left out, and a file with zeros is no text', () => {
  expect(textPreviewOf(new Uint8Array([0x4a, 0xc3]), 9)).toMatchObject({ text: 'J', truncated: true });
  expect(textPreviewOf(new Uint8Array([0x4a, 0]), 2).kind).toBe('binary');
});
