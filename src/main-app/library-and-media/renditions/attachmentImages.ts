import { mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { extname, join } from 'node:path';
import type { Pictures } from '../../../desktop-runtime/contract/pictures.ts';
import { reportDesktopEdgeFailure } from '../../../foundation/errors/edgeFailures.ts';
import { isShownByPages } from '../../../foundation/images/shownByPages.ts';
import { mediaTypeOf } from '../../../foundation/model/files/fileKinds.ts';

const THUMBNAIL_SIZE = 1600;

export interface AttachmentImage {
  dataUrl: string;
  width: number | null;
  height: number | null;
}

type Thumbnails = NonNullable<Pictures['thumbnails']>;

export const dataUrlOf = (type: string, bytes: Uint8Array): string =>
  `data:${type};base64,${Buffer.from(bytes.buffer, bytes.byteOffset, bytes.byteLength).toString('base64')}`;

async function readThumbnail(path: string, thumbnails: Thumbnails): Promise<AttachmentImage> {
  const picture = await thumbnails.of(path, THUMBNAIL_SIZE);
  const { width, height } = picture;
  return { dataUrl: dataUrlOf('image/png', await picture.encode('png')), width, height };
}

/** Makes pictures of files that no page can show. */
export interface ThumbnailDecoder {
  canDecode(path: string): boolean;
  decode(bytes: Uint8Array, path: string): Promise<AttachmentImage>;
}

/** Null where the system makes no thumbnails. */
export function createThumbnailDecoder(
  thumbnails: Thumbnails | undefined,
  removeFolder: typeof rm = rm,
): ThumbnailDecoder | null {
  if (!thumbnails) return null;
  return {
    canDecode(path) {
      const type = mediaTypeOf(path);
      return type !== null && type.startsWith('image/') && !isShownByPages(type);
    },
    async decode(bytes, path) {
      const folder = await mkdtemp(join(tmpdir(), 'tamb-store-image-'));
      try {
        const file = join(folder, `image${extname(path)}`);
        await writeFile(file, bytes);
        return await readThumbnail(file, thumbnails);
      } finally {
        await removeFolder(folder, { recursive: true, force: true, maxRetries: 3 }).catch((error: unknown) =>
          reportDesktopEdgeFailure('attachments', 'staging-cleanup', error),
        );
      }
    },
  };
}
