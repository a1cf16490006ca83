import { randomUUID } from 'node:crypto';
import { chmod, constants, copyFile, mkdir, readdir, readFile, rm, stat, writeFile } from 'node:fs/promises';
import { basename, join } from 'node:path';
import type { StagingRefusal, StagingResult } from '../../../../contracts/host/attachments.ts';
import type { ImageRendition } from '../../../../contracts/host/imageRendition.ts';
import { createByteBudgetLru } from '../../../../foundation/byteBudgetLru.ts';
import { isMissingPathError } from '../../../../foundation/errors/errorCause.ts';
import { STORE_ATTACHMENT_LIMITS } from '../../../../foundation/model/files/attachmentLimits.ts';
import { fileKindOf, mediaTypeOf } from '../../../../foundation/model/files/fileKinds.ts';
import { DAY_MS } from '../../../../foundation/timing/durations.ts';
import { dataUrlOf } from '../../renditions/attachmentImages.ts';
import { readDisplayedImageDimensions } from '../../../../foundation/images/imageSize.ts';
import { sniffImageMime } from '../../../../foundation/images/imageType.ts';
import { isRenderable, renditionSize } from '../../renditions/renditionSize.ts';
import { hasTooManyPixels, type ImageConverter, type ShownImage } from '../../renditions/showImage.ts';
import { acceptStagedPreview } from '../../renditions/stagedPreview.ts';

const STAGED_NAME = /^[0-9a-f-]{36}(\.[a-z0-9]{1,16})?$/;
const PREVIEW_CACHE_BYTES = 16 * 1024 * 1024;
/** How long files are kept for a draft that waits. */
const KEPT_MS = 90 * DAY_MS;

/**
 * Copies of the files that the user has attached, from then until their message has arrived. They outlive a
 * restart. A copy's name is random: of the file's own name it keeps only the ending.
 */
export interface StagingFolder {
  root: string;
  /** Null for any path but that of a staged file. */
  localStagedPath(path: string): string | null;
  has(path: string): Promise<boolean>;
  stageBytes(filename: string, bytes: Uint8Array): Promise<StagingResult>;
  extend(path: string, bytes: Uint8Array): Promise<void>;
  stageFromPath(filename: string, sourcePath: string): Promise<StagingResult>;
  /** `pagePreview` is one that the page has made itself. */
  showImage(path: string, rendition?: ImageRendition, pagePreview?: Uint8Array): Promise<ShownImage | null>;
  discard(path: string): Promise<void>;
  /** Removes what a crash or a deleted draft has left behind. */
  sweep(nowMs: number): Promise<void>;
}

export const isValidFileName = (name: string): boolean =>
  name.trim() !== '' && name.length <= 255 && !/[/\0]/.test(name) && name !== '.' && name !== '..';

const refused = (reason: StagingRefusal): StagingResult => ({ ok: false, reason });

export function createStagingFolder(deps: {
  root: string;
  images: ImageConverter;
  reportFailure(leg: string, error: unknown): void;
}): StagingFolder {
  const { root, images, reportFailure } = deps;
  const previews = createByteBudgetLru<ShownImage>(PREVIEW_CACHE_BYTES, ({ dataUrl }) => dataUrl.length);
  const localStagedPath = (path: string) =>
    STAGED_NAME.test(basename(path)) && path === join(root, basename(path)) ? path : null;

  /** Decoding is the only sure test, and its result is the preview that the composer asks for next. */
  const findImageFault = async (path: string): Promise<StagingRefusal | null> => {
    if (fileKindOf(path) !== 'image') return null;
    const bytes = await readFile(path);
    if (hasTooManyPixels(bytes)) return 'too-many-pixels';
    if (!isRenderable(path))
      return mediaTypeOf(path) === 'image/gif' && !sniffImageMime(bytes) ? 'damaged' : null;
    const preview = await images.show(bytes, path, 'preview');
    if (preview) previews.set(path, preview);
    return preview ? null : 'damaged';
  };

  const stage = async (
    filename: string,
    measure: () => Promise<number | 'folder' | null>,
    write: (path: string) => Promise<void>,
  ) => {
    if (!isValidFileName(filename)) return refused('failed');
    const path = join(root, randomUUID() + (/\.[a-z0-9]{1,16}$/.exec(filename.toLowerCase())?.[0] ?? ''));
    const findFault = async (): Promise<StagingRefusal | null> => {
      const size = await measure();
      if (size === null) return 'failed';
      if (size === 'folder') return size;
      if (size === 0) return 'empty';
      if (size > STORE_ATTACHMENT_LIMITS.forName(filename)) return 'too-large';
      await mkdir(root, { recursive: true, mode: 0o700 });
      await write(path);
      return findImageFault(path);
    };
    const fault = await findFault().catch((error: unknown) => {
      reportFailure('stage', error);
      return isMissingPathError(error) ? 'missing' : 'failed';
    });
    if (!fault) return { ok: true, path } as const;
    await rm(path, { force: true });
    return refused(fault);
  };

  return {
    root,
    localStagedPath,
    has: (path) =>
      stat(path).then(
        () => true,
        () => false,
      ),
    stageBytes: (filename, bytes) =>
      stage(
        filename,
        async () => bytes.length,
        (path) => writeFile(path, bytes, { flag: 'wx', mode: 0o600 }),
      ),
    async extend(path, bytes) {
      if (!localStagedPath(path)) throw new Error('only a staged file can be extended');
      await writeFile(path, bytes, { flag: constants.O_WRONLY | constants.O_APPEND });
    },
    stageFromPath: (filename, sourcePath) =>
      stage(
        filename,
        async () => {
          const source = sourcePath.startsWith('/') ? await stat(sourcePath) : null;
          if (source?.isDirectory()) return 'folder';
          return source?.isFile() ? source.size : null;
        },
        async (path) => {
          await copyFile(sourcePath, path, constants.COPYFILE_EXCL | constants.COPYFILE_FICLONE);
          await chmod(path, 0o600);
        },
      ),
    async showImage(path, rendition, pagePreview) {
      const kept = rendition === 'preview' ? previews.get(path) : undefined;
      if (kept) return kept;
      const bytes = await readFile(path).catch((error: unknown) => {
        if (!isMissingPathError(error)) throw error;
      });
      if (!bytes) return null;
      return (pagePreview && previewOfPage(pagePreview, bytes, path)) ?? images.show(bytes, path, rendition);
    },
    async discard(path) {
      previews.drop(path);
      if (localStagedPath(path)) await rm(path, { force: true });
    },
    async sweep(nowMs) {
      for (const name of await readdir(root).catch(() => [])) {
        const path = localStagedPath(join(root, name));
        if (path && (await stat(path)).ctimeMs < nowMs - KEPT_MS) await rm(path, { force: true });
      }
    },
  };
}

function previewOfPage(preview: Uint8Array, original: Uint8Array, path: string): ShownImage | null {
  const source = readDisplayedImageDimensions(original);
  const size = source && renditionSize(path, source, 'preview');
  const accepted = size && acceptStagedPreview(preview, size);
  if (!accepted) return null;
  return { dataUrl: dataUrlOf(accepted.mime, accepted.bytes), ...source, scale: size.width / source.width };
}
