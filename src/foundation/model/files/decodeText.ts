import { attemptSync } from '../../attemptSync.ts';

/** What older programs on Windows write where the user's language isn't a western one. */
const olderEncodings: Readonly<Record<string, string>> = {
  cs: 'windows-1250',
  hr: 'windows-1250',
  hu: 'windows-1250',
  pl: 'windows-1250',
  ro: 'windows-1250',
  sk: 'windows-1250',
  sl: 'windows-1250',
  bg: 'windows-1251',
  ru: 'windows-1251',
  uk: 'windows-1251',
  el: 'windows-1253',
  tr: 'windows-1254',
  he: 'windows-1255',
  ar: 'windows-1256',
  fa: 'windows-1256',
  ur: 'windows-1256',
  vi: 'windows-1258',
  th: 'windows-874',
  ja: 'shift_jis',
  ko: 'euc-kr',
  zh: 'gb18030',
  'zh-HK': 'big5',
  'zh-TW': 'big5',
};

interface DecodeOptions {
  /** The last character may be incomplete, and is left out then. */
  isCut?: boolean;
  /** The user's language. */
  language?: string;
}

/** How much text is looked through on either side of the first character that isn't UTF-8. */
const SAMPLE_CHARACTERS = 50_000;

const countOf = (text: string, pattern: RegExp) => text.match(pattern)?.length ?? 0;

/** Null without a byte-order mark. */
export function utf16Of([first, second]: Uint8Array): 'utf-16le' | 'utf-16be' | null {
  if (first === 0xff && second === 0xfe) return 'utf-16le';
  return first === 0xfe && second === 0xff ? 'utf-16be' : null;
}

/**
 * The text of a file, whichever program wrote it: in UTF-16 with its mark, in UTF-8, or as older programs do on
 * Windows.
 */
export function decodeText(
  bytes: Uint8Array,
  { isCut = false, language = navigator.language }: DecodeOptions = {},
): string {
  const text = new TextDecoder(utf16Of(bytes) ?? 'utf-8').decode(bytes, { stream: isCut });
  const firstLost = text.indexOf('\ufffd');
  if (firstLost === -1 || utf16Of(bytes)) return text;
  // The file may be valid UTF-8 in which another program has written U+FFFD for a letter that it lost.
  const strict = new TextDecoder('utf-8', { fatal: true });
  if (attemptSync(() => strict.decode(bytes, { stream: isCut })).ok) return text;
  const sample = text.slice(Math.max(0, firstLost - SAMPLE_CHARACTERS), firstLost + SAMPLE_CHARACTERS);
  const lost = countOf(sample, /\ufffd/g);
  // A damaged letter among sound ones doesn't make it another encoding.
  const isUtf8 = countOf(sample, /\P{ASCII}/gu) - lost > lost;
  if (isUtf8) return text;
  const older = olderEncodings[language] ?? olderEncodings[language.split('-')[0] ?? ''] ?? 'windows-1252';
  return new TextDecoder(older).decode(bytes, { stream: isCut });
}
