import { isAscii, isUtf8 } from 'node:buffer';
import { detect } from 'jschardet';
import { attemptSync } from '../../foundation/attemptSync.ts';
import { sniffImageMime, textAt } from '../../foundation/images/imageType.ts';
import { unfinishedTailStart } from './lineCounter.ts';

export type LineEnding = 'CRLF' | 'LF';

export interface DetectedEncoding {
  /** A name that `TextDecoder` knows, or "binary". */
  encoding: string;
  lineEnding: LineEnding;
  isBinaryFile: boolean;
  isImageFile: boolean;
  isVideoFile: boolean;
}

const SAMPLE_BYTES = 64 * 1024;
const MIN_CONFIDENCE = 0.7;
/**
 * For code pages, the detector scores likeness to a language. Its right answers for plain prose begin at about this
 * score.
 */
const MIN_CODE_PAGE_SCORE = 0.1;
/** Shifts between the character sets of ISO 2022, whose bytes are all ASCII. */
const ESCAPE = 0x1b;
const TOLERATED_INVALID_SHARE = 0.001;
const TEXT_CONTROLS = new Set([0x08, 0x09, 0x0a, 0x0b, 0x0c, 0x0d, ESCAPE]);

const BYTE_ORDER_MARKS = [
  ['utf-8', [0xef, 0xbb, 0xbf]],
  ['utf-16le', [0xff, 0xfe]],
  ['utf-16be', [0xfe, 0xff]],
] as const;

/** The detector's names that the decoder spells differently. */
const DECODER_NAMES = new Map([
  ['ascii', 'utf-8'],
  ['cp932', 'shift_jis'],
  ['cp949', 'euc-kr'],
  ['macroman', 'macintosh'],
  ['maccyrillic', 'x-mac-cyrillic'],
]);

export const encodingByMark = (bytes: Uint8Array): string | undefined =>
  BYTE_ORDER_MARKS.find(([, mark]) => mark.every((byte, index) => bytes[index] === byte))?.[0];

const countOf = (bytes: Uint8Array, matches: (byte: number, index: number) => boolean) =>
  bytes.filter(matches).length;

/** Latin text in UTF-16 has a zero in every other byte. */
function unmarkedUtf16(sample: Uint8Array): string | undefined {
  const units = sample.length / 2;
  if (units < 2 || !Number.isInteger(units)) return undefined;
  const even = countOf(sample, (byte, index) => byte === 0 && index % 2 === 0);
  const odd = countOf(sample, (byte, index) => byte === 0 && index % 2 === 1);
  if (Math.min(even, odd) > 0 || Math.max(even, odd) < units * 0.7) return undefined;
  if (!looksLikeText(sample.filter((byte) => byte !== 0))) return undefined;
  return odd > even ? 'utf-16le' : 'utf-16be';
}

const looksLikeText = (sample: Uint8Array) =>
  !sample.includes(0) &&
  countOf(sample, (byte) => byte < 0x20 && !TEXT_CONTROLS.has(byte)) <= sample.length * 0.1;

const looksLikeVideo = (bytes: Uint8Array) =>
  (textAt(bytes, 4, 8) === 'ftyp' && /^(?:isom|iso\d|mp4\d|M4V |qt {2}|avc1)$/.test(textAt(bytes, 8, 12))) ||
  textAt(bytes, 0, 4) === '\x1aE\xdf\xa3' ||
  (textAt(bytes, 0, 4) === 'RIFF' && textAt(bytes, 8, 12) === 'AVI ');

/** A few damaged sequences among many sound ones. */
function isNearlyUtf8(sample: Uint8Array): boolean {
  const text = new TextDecoder().decode(sample.subarray(0, unfinishedTailStart(sample)));
  const invalid = text.match(/\ufffd/g)?.length ?? 0;
  const sound = (text.match(/\P{ASCII}/gu)?.length ?? 0) - invalid;
  return invalid <= sample.length * TOLERATED_INVALID_SHARE || sound >= invalid * 10;
}

function guessEncoding(sample: Uint8Array): string {
  const { encoding, confidence } = detect(sample, { minimumThreshold: 0 });
  if (encoding === null || confidence <= (isAscii(sample) ? MIN_CONFIDENCE : MIN_CODE_PAGE_SCORE))
    return 'utf-8';
  const name = DECODER_NAMES.get(encoding.toLowerCase()) ?? encoding;
  // The decoder's own name replaces look-alikes by their superset, such as Latin-1 by Windows-1252.
  const verified = attemptSync(() => {
    const decoder = new TextDecoder(name, { fatal: true });
    decoder.decode(sample, { stream: true });
    return decoder.encoding;
  });
  return verified.ok ? verified.value : 'utf-8';
}

const textIn = (encoding: string, start: string): DetectedEncoding => ({
  encoding,
  lineEnding: start.includes('\r\n') ? 'CRLF' : 'LF',
  isBinaryFile: false,
  isImageFile: false,
  isVideoFile: false,
});

export function detectEncoding(bytes: Uint8Array): DetectedEncoding {
  const sample = bytes.subarray(0, SAMPLE_BYTES);
  const settled = encodingByMark(sample) ?? unmarkedUtf16(sample);
  if (settled) return textIn(settled, new TextDecoder(settled).decode(sample));
  if (!looksLikeText(sample))
    return {
      encoding: 'binary',
      lineEnding: 'LF',
      isBinaryFile: true,
      isImageFile: sniffImageMime(sample) !== null,
      isVideoFile: looksLikeVideo(sample),
    };
  const needsGuess = isUtf8(bytes) ? isAscii(bytes) && sample.includes(ESCAPE) : !isNearlyUtf8(sample);
  return textIn(needsGuess ? guessEncoding(sample) : 'utf-8', Buffer.from(sample).toString('latin1'));
}
