/** Looked through on either side of the first letter that is no UTF-8. */
const SAMPLE_CHARACTERS = 50_000;

const countOf = (text: string, pattern: RegExp) => text.match(pattern)?.length ?? 0;

/** Null without a byte-order mark. */
export function utf16Of([first, second]: Uint8Array): 'utf-16le' | 'utf-16be' | null {
  if (first === 0xff && second === 0xfe) return 'utf-16le';
  return first === 0xfe && second === 0xff ? 'utf-16be' : null;
}

/**
 * The text of a file, whichever program wrote it: in UTF-16 with its mark, in UTF-8, or as older programs do on
 * Windows. With `isCut` the last character may be incomplete, and is left out then.
 */
export function decodeText(bytes: Uint8Array, { isCut = false } = {}): string {
  const text = new TextDecoder(utf16Of(bytes) ?? 'utf-8').decode(bytes, { stream: isCut });
  const firstLost = text.indexOf('\ufffd');
  if (firstLost === -1 || utf16Of(bytes)) return text;
  const sample = text.slice(Math.max(0, firstLost - SAMPLE_CHARACTERS), firstLost + SAMPLE_CHARACTERS);
  const lost = countOf(sample, /\ufffd/g);
  // A damaged letter among sound ones doesn't make it another encoding.
  const isUtf8 = countOf(sample, /\P{ASCII}/gu) - lost > lost;
  return isUtf8 ? text : new TextDecoder('windows-1252').decode(bytes);
}
