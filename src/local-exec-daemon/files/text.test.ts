import { appendFileSync } from 'node:fs';
import { open } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { InvalidUtf8Error, LineCounter } from './lineCounter.ts';
import { scratchFolder } from './testing/scratchFolder.ts';
import { readTextFile, UTF8_WITH_BOM } from './textFile.ts';

async function read(path: string, hint?: string) {
  await using file = await open(path);
  return await readTextFile(file, path, hint);
}
const fileWith = (content: string | Uint8Array) => join(scratchFolder({ file: content }), 'file');

const RUSSIAN =
  'Съешь же ещё этих мягких французских булок, да выпей чаю. В чащах юга жил бы цитрус? '.repeat(4);
const cyrillic = new TextDecoder('windows-1251').decode(Uint8Array.from({ length: 256 }, (_, byte) => byte));
const FRENCH = 'Déçu mais plutôt naïf, il rêva de là-bas, près des îles où était la fenêtre de son frère. ';

test.each([
  ['an empty file', '', { text: '', encoding: 'utf-8' }],
  ['a text with as many LF as CRLF', 'a\r\nb\r\nc\nd\n', { text: 'a\nb\nc\nd\n', lineEnding: 'LF' }],
  ['a text with more CRLF than LF', 'a\r\nb\r\n\r\nc\nd\n', { text: 'a\nb\n\nc\nd\n', lineEnding: 'CRLF' }],
  ['UTF-8 with a byte order mark', '\ufeffä', { text: 'ä', encoding: UTF8_WITH_BOM, bom: true }],
  [
    'UTF-16 with a byte order mark',
    Buffer.from('\ufeffä\r\n', 'utf16le'),
    { text: 'ä\n', bom: true, lineEnding: 'CRLF' },
  ],
  [
    'UTF-16 without a byte order mark',
    Buffer.from('plain', 'utf16le').swap16(),
    { text: 'plain', encoding: 'utf-16be', bom: false },
  ],
  ['coloured output', '\x1b[31mred\x1b[0m', { text: '\x1b[31mred\x1b[0m', encoding: 'utf-8' }],
  ['one damaged byte', Buffer.concat([Buffer.from(RUSSIAN), Buffer.of(0xff)]), { text: `${RUSSIAN}\ufffd` }],
  ['a Cyrillic code page', Uint8Array.from(RUSSIAN, (letter) => cyrillic.indexOf(letter)), { text: RUSSIAN }],
  ['Latin-1', Buffer.from(FRENCH.repeat(3), 'latin1'), { text: FRENCH.repeat(3) }],
])('reads %s', async (_, content, expected) => {
  expect(await read(fileWith(content))).toMatchObject(expected);
});

test('an encoding hint holds until the file changes, and doesn’t turn a binary file into text', async () => {
  const path = fileWith('ä');
  await read(path, 'latin1');
  expect((await read(path)).text).toBe('Ã¤');
  appendFileSync(path, '!');
  expect((await read(path)).text).toBe('ä!');
  await expect(read(fileWith(Buffer.of(0, 0, 1, 2, 3)), 'utf-8')).rejects.toThrow(
    'Binary file cannot be decoded as text',
  );
});

test('the line count is the same wherever the chunks are cut', () => {
  const bytes = Buffer.from('a😀\r\nä€\n\r\nend');
  for (let size = 1; size <= bytes.length; size++) {
    const counter = new LineCounter(false, undefined, true);
    for (let at = 0; at < bytes.length; at += size) counter.count(bytes.subarray(at, at + size));
    counter.finish();
    expect(counter).toMatchObject({ lines: 3, crlfCount: 2, lfOnlyCount: 1, continuesLine: true });
  }
});

test.each([[[[0xe2, 0x82]]], [[[0xe2], [0x41, 0x41]]], [[[0x41, 0xff, 0x41]]]])(
  'strict counting refuses %j',
  (chunks) => {
    const counter = new LineCounter(false, undefined, true);
    expect(() => {
      for (const chunk of chunks) counter.count(Uint8Array.from(chunk));
      counter.finish();
    }).toThrow(InvalidUtf8Error);
  },
);
