import type { FileHandle } from 'node:fs/promises';
import { createByteBudgetLru } from '../../foundation/byteBudgetLru.ts';
import { detectEncoding, encodingByMark, type LineEnding } from './encoding.ts';

export const UTF8_WITH_BOM = 'utf-8-bom';
const MAX_REMEMBERED_FILES = 2000;

export interface TextFile {
  text: string;
  encoding: string;
  bom: boolean;
  lineEnding: LineEnding;
}

/** An encoding hint applies until the file changes. */
const lastEncodings = createByteBudgetLru<{ stamp: string; encoding: string }>(MAX_REMEMBERED_FILES, () => 1);

function withLineFeeds(decoded: string): Pick<TextFile, 'text' | 'lineEnding'> {
  const text = decoded.replaceAll('\r\n', '\n');
  const pairs = decoded.length - text.length;
  let lineFeeds = 0;
  for (let at = text.indexOf('\n'); at !== -1; at = text.indexOf('\n', at + 1)) lineFeeds++;
  return { text, lineEnding: pairs > lineFeeds - pairs ? 'CRLF' : 'LF' };
}

/** Reads the open file whole, from its start. The text has no byte-order mark. */
export async function readTextFile(file: FileHandle, path: string, encodingHint?: string): Promise<TextFile> {
  const { ino, size, mtimeNs } = await file.stat({ bigint: true });
  const stamp = `${ino}:${size}:${mtimeNs}`;
  const { buffer, bytesRead } = await file.read(Buffer.alloc(Number(size)), 0, Number(size), 0);
  const bytes = buffer.subarray(0, bytesRead);
  const detected = detectEncoding(bytes);
  if (detected.isBinaryFile) throw new Error('Binary file cannot be decoded as text');

  const last = lastEncodings.get(path);
  const name = encodingHint || (last?.stamp === stamp ? last.encoding : detected.encoding);
  const decoder = new TextDecoder(name === UTF8_WITH_BOM ? 'utf-8' : name);
  const bom = encodingByMark(bytes) === decoder.encoding;
  const encoding = bom && decoder.encoding === 'utf-8' ? UTF8_WITH_BOM : decoder.encoding;
  const text = decoder.decode(bytes);
  lastEncodings.set(path, { stamp, encoding });
  return {
    encoding,
    bom,
    ...(detected.lineEnding === 'CRLF' ? withLineFeeds(text) : { text, lineEnding: 'LF' }),
  };
}
