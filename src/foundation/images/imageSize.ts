import { exifOrientationTransform, readJpegOrientation } from './exifOrientation.ts';
import { isWebp, sniffImageMime, textAt, viewOf } from './imageType.ts';
import { jpegSegments } from './jpegSegments.ts';

export interface ImageSize {
  width: number;
  height: number;
}

/** The size at which a viewer shows the picture, from its header alone. Null for data that don't fit their format. */
export function readDisplayedImageDimensions(bytes: Uint8Array): ImageSize | null {
  try {
    return readSize(bytes);
  } catch (error) {
    // Data cut short end in the middle of a number.
    if (error instanceof RangeError) return null;
    throw error;
  }
}

function readSize(bytes: Uint8Array): ImageSize | null {
  const view = viewOf(bytes);
  switch (sniffImageMime(bytes)) {
    case 'image/png':
      return { width: view.getUint32(16), height: view.getUint32(20) };
    case 'image/gif':
      return { width: view.getUint16(6, true), height: view.getUint16(8, true) };
    case 'image/webp':
      return readWebpSize(bytes);
    case 'image/jpeg':
      return readJpegSize(bytes);
    case 'image/svg+xml':
      return null;
    default:
      return readIcoSize(bytes);
  }
}

function readJpegSize(bytes: Uint8Array): ImageSize | null {
  const at = findJpegFrameHeader(bytes);
  if (at === null) return null;
  const [height, width] = [viewOf(bytes).getUint16(at + 5), viewOf(bytes).getUint16(at + 7)];
  const turns = exifOrientationTransform(readJpegOrientation(bytes) ?? 1)?.quarterTurns ?? 0;
  return turns % 2 === 1 ? { width: height, height: width } : { width, height };
}

/** Index of the marker that begins the frame's header. */
export function findJpegFrameHeader(bytes: Uint8Array): number | null {
  for (const { marker, at } of jpegSegments(bytes)) {
    const isFrame = marker >= 0xc0 && marker <= 0xcf && ![0xc4, 0xc8, 0xcc].includes(marker);
    if (isFrame) return at;
  }
  return null;
}

function readWebpSize(bytes: Uint8Array): ImageSize | null {
  if (!isWebp(bytes) || bytes.length < 30) return null;
  const view = viewOf(bytes);
  const threeBytes = (at: number) => view.getUint16(at, true) | (view.getUint8(at + 2) << 16);
  switch (textAt(bytes, 12, 16)) {
    case 'VP8 ':
      return { width: view.getUint16(26, true) & 0x3fff, height: view.getUint16(28, true) & 0x3fff };
    case 'VP8L': {
      const packed = view.getUint32(21, true);
      return { width: (packed & 0x3fff) + 1, height: ((packed >>> 14) & 0x3fff) + 1 };
    }
    case 'VP8X':
      return { width: threeBytes(24) + 1, height: threeBytes(27) + 1 };
    default:
      return null;
  }
}

/** An icon file holds several pictures; the largest counts. */
function readIcoSize(bytes: Uint8Array): ImageSize | null {
  if (bytes.length < 6) return null;
  const view = viewOf(bytes);
  const [reserved, type, count] = [0, 2, 4].map((at) => view.getUint16(at, true)) as [number, number, number];
  if (reserved !== 0 || (type !== 1 && type !== 2) || count < 1 || 6 + count * 16 > bytes.length) return null;

  const entries = Array.from({ length: count }, (_, index) => {
    const at = 6 + index * 16;
    const [width, height] = [view.getUint8(at) || 256, view.getUint8(at + 1) || 256];
    return { at, width, height };
  });
  const { at, width, height } = entries.reduce((largest, next) =>
    next.width * next.height > largest.width * largest.height ? next : largest,
  );
  const start = view.getUint32(at + 12, true);
  const picture = bytes.subarray(start, start + view.getUint32(at + 8, true));
  // Icon files don't nest, whatever their data say.
  const own = sniffImageMime(picture) ? readDisplayedImageDimensions(picture) : null;
  return own ?? { width, height };
}
