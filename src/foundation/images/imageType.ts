export type ImageType = 'image/png' | 'image/jpeg' | 'image/gif' | 'image/webp' | 'image/svg+xml';

const SVG_SNIFF_BYTES = 1024;

const beginsWith = (bytes: Uint8Array, start: readonly number[]) =>
  bytes.length >= start.length && start.every((byte, index) => bytes[index] === byte);

export const viewOf = (bytes: Uint8Array): DataView =>
  new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);

export const textAt = (bytes: Uint8Array, start: number, end: number): string =>
  String.fromCharCode(...bytes.subarray(start, end));

export const isWebp = (bytes: Uint8Array): boolean =>
  bytes.length >= 12 && textAt(bytes, 0, 4) === 'RIFF' && textAt(bytes, 8, 12) === 'WEBP';

/** Goes by the bytes alone: a file's name and a server's word may both be wrong. */
export function sniffImageMime(bytes: Uint8Array): ImageType | null {
  if (beginsWith(bytes, [0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a])) return 'image/png';
  if (beginsWith(bytes, [0xff, 0xd8, 0xff])) return 'image/jpeg';
  if (/^GIF8[79]a$/.test(textAt(bytes, 0, 6))) return 'image/gif';
  if (isWebp(bytes)) return 'image/webp';
  // The decoder drops a byte order mark.
  const text = new TextDecoder().decode(bytes.subarray(0, SVG_SNIFF_BYTES)).trimStart().toLowerCase();
  return text.startsWith('<') && text.includes('<svg') ? 'image/svg+xml' : null;
}

/** An SVG as a data address, which no page draws for a stranger: a small one can keep the page busy for good. */
export const isSvgDataUrl = (address: string): boolean => /^\s*data:image\/svg/i.test(address);
