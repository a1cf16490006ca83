import { isOneOf } from '../../validate/records.ts';
import { decodeText, utf16Of } from './decodeText.ts';
import { fileKindOf, mediaTypeOf } from './fileKinds.ts';

/** How much of a text its preview holds. */
export const TEXT_PREVIEW_BYTES = 256 * 1024;

/** How much of a text an opened file shows. */
export const TEXT_READ_LIMIT = 2 * 1024 * 1024;

const SNIFFED_BYTES = 8000;

/** Files whose names don't tell their kind may be text too, such as "Makefile". */
export const isTextPreviewableName = (nameOrPath: string): boolean =>
  isOneOf(['text', 'markdown', 'json', 'unknown'], fileKindOf(nameOrPath)) ||
  mediaTypeOf(nameOrPath)?.startsWith('text/') === true;

const looksLikeBinary = (bytes: Uint8Array) =>
  utf16Of(bytes) === null && bytes.subarray(0, SNIFFED_BYTES).includes(0);

/** Makes a preview from the first bytes of a file of the given size. */
export function textPreviewOf(start: Uint8Array, sizeBytes: number) {
  if (looksLikeBinary(start)) return { kind: 'binary', bytes: sizeBytes } as const;
  const truncated = sizeBytes > start.length;
  return {
    kind: 'text',
    text: decodeText(start, { isCut: truncated }),
    truncated,
    bytes: sizeBytes,
  } as const;
}
