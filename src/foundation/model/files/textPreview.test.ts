import { expect, test } from 'vitest';
import { decodeText } from './decodeText.ts';
import { textPreviewOf } from './textPreview.ts';

test.each([
  ['UTF-8', [0x4a, 0xc3, 0xb6], 'Jö'],
  ['UTF-8 with a damaged letter', [0xc3, 0xb6, 0xc3, 0xb6, 0xc3, 0x21], 'öö\ufffd!'],
  ['UTF-8 that lost a letter before', [0x4a, 0xef, 0xbf, 0xbd, 0x72], 'J\ufffdr'],
  ['Windows-1252', [0x4a, 0xf6, 0x72], 'Jör'],
  ['UTF-16', [0xff, 0xfe, 0x4a, 0, 0xf6, 0], 'Jö'],
])('a text in %s keeps its letters', (_, bytes, text) => {
  expect(textPreviewOf(new Uint8Array(bytes), bytes.length)).toMatchObject({ kind: 'text', text });
});

test.each([
  ['pl', [0xbf, 0xf3, 0xb3, 0xe6], 'żółć'],
  ['ru-RU', [0xec, 0xe8, 0xf0], 'мир'],
  ['ar-EG', [0xe3, 0xd1, 0xcd, 0xc8, 0xc7], 'مرحبا'],
  ['zh-CN', [0xc3, 0xdc, 0xc2, 0xeb], '密码'],
  ['zh-TW', [0xb1, 0x4b, 0xbd, 0x58], '密碼'],
  ['pt-BR', [0x4a, 0xf6, 0x72], 'Jör'],
])('an older text is decoded with the usual encoding for the language %s', (language, bytes, text) => {
  expect(decodeText(new Uint8Array(bytes), { language })).toBe(text);
});

test('a character that was cut in half is left out, and a file with NUL bytes isn’t text', () => {
  expect(textPreviewOf(new Uint8Array([0x4a, 0xc3]), 9)).toMatchObject({ text: 'J', truncated: true });
  expect(textPreviewOf(new Uint8Array([0x4a, 0]), 2).kind).toBe('binary');
});
