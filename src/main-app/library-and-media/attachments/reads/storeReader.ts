import type { AttachmentChunk } from '../../../../contracts/coordinator/methods/attachments.ts';
import type { AttachmentText } from '../../../../contracts/host/attachments.ts';
import type { ImageRendition } from '../../../../contracts/host/imageRendition.ts';
import { createByteBudgetLru } from '../../../../foundation/byteBudgetLru.ts';
import { clamp } from '../../../../foundation/clamp.ts';
import { STORE_ATTACHMENT_LIMITS } from '../../../../foundation/model/files/attachmentLimits.ts';
import { mediaTypeOf } from '../../../../foundation/model/files/fileKinds.ts';
import {
  isTextPreviewableName,
  TEXT_PREVIEW_BYTES,
  textPreviewOf,
} from '../../../../foundation/model/files/textPreview.ts';
import type { ImageConverter, ShownImage } from '../../renditions/showImage.ts';
import type { StoreAccess } from '../presignedUrls.ts';
import { createReadResolver, type ResolverDeps } from './resolveReads.ts';
import { serveStoreObject } from './serveMedia.ts';
import { findStoreObject, type StoreObject } from './storeObject.ts';
import { parseAgentAttachmentPath } from './storePaths.ts';

export const CHUNK_BYTES = 1024 * 1024;
const IMAGE_CACHE_BYTES = 24 * 1024 * 1024;

export type StoreRead<Value> =
  | { status: 'read'; value: Value /** The store wasn't asked for it. */; fromCache?: true }
  | { status: 'not-in-store' | 'failed' | 'abandoned' };

/** Reads attachments from the cloud's store. It never throws. */
export interface AttachmentStoreReader {
  readChunk(path: string, offset: number, length: number): Promise<StoreRead<AttachmentChunk>>;
  readText(path: string): Promise<StoreRead<AttachmentText>>;
  readImage(path: string, rendition?: ImageRendition): Promise<StoreRead<ShownImage | null>>;
  /** Null when the store can't answer, and another road is to be tried. */
  serveMedia(path: string, request: Request): Promise<Response | null>;
  /** The file has just been stored, whatever was known of it before. */
  noteStored(path: string): void;
  /** Drops all that is known and all reads under way, and reads nothing until `resume`. */
  suspend(): void;
  resume(): void;
}

export function createAttachmentStoreReader(
  deps: ResolverDeps & StoreAccess & { images: ImageConverter },
): AttachmentStoreReader {
  const { images, reportFailure } = deps;
  const newGeneration = () => ({
    resolver: createReadResolver(deps),
    shown: createByteBudgetLru<ShownImage>(IMAGE_CACHE_BYTES, ({ dataUrl }) => dataUrl.length),
  });
  type Generation = ReturnType<typeof newGeneration>;
  /** Null while suspended. A read belongs to the generation in which it began. */
  let current: Generation | null = newGeneration();

  async function read<Value>(
    path: string,
    produce: (object: StoreObject, generation: Generation) => Promise<Value>,
    { signal, discard }: { signal?: AbortSignal; discard?: (value: Value) => unknown } = {},
  ): Promise<StoreRead<Value>> {
    const target = parseAgentAttachmentPath(path);
    if (!target) return { status: 'not-in-store' };
    const generation = current;
    const isAbandoned = () => current !== generation || signal?.aborted === true;
    if (!generation) return { status: 'abandoned' };
    try {
      const object = await findStoreObject(target, generation.resolver, deps);
      if (isAbandoned()) return { status: 'abandoned' };
      if (!object) return { status: generation.resolver.wasInStore(target.key) ? 'failed' : 'not-in-store' };
      const value = await produce(object, generation);
      if (!isAbandoned()) return { status: 'read', value };
      await discard?.(value);
      return { status: 'abandoned' };
    } catch (error) {
      if (isAbandoned()) return { status: 'abandoned' };
      reportFailure('fetch', error);
      return { status: 'failed' };
    }
  }

  return {
    readChunk: (path, offset, length) =>
      read(path, async (object) => {
        const start = clamp(Math.floor(offset), 0, object.sizeBytes);
        const count = clamp(Math.floor(length), 0, Math.min(CHUNK_BYTES, object.sizeBytes - start));
        const bytes = await object.read(start, count);
        return {
          bytesBase64: bytes.toString('base64'),
          totalSize: object.sizeBytes,
          mime: mediaTypeOf(path),
        };
      }),
    readText: (path) =>
      read<AttachmentText>(path, async ({ sizeBytes, ...object }) =>
        isTextPreviewableName(path)
          ? textPreviewOf(await object.read(0, Math.min(sizeBytes, TEXT_PREVIEW_BYTES)), sizeBytes)
          : { kind: 'binary', bytes: sizeBytes },
      ),
    async readImage(path, rendition) {
      if (!images.canShow(path)) return { status: 'not-in-store' };
      let isCached = false;
      const answer = await read(path, async (object, { shown }) => {
        if (object.sizeBytes > STORE_ATTACHMENT_LIMITS.forName(path)) return null;
        const key = [object.key, object.etag, rendition ?? 'original'].join('\n');
        const known = shown.get(key);
        isCached = known !== undefined;
        if (known) return known;
        const image = await images.show(await object.read(0, object.sizeBytes), path, rendition);
        if (image) shown.set(key, image);
        return image;
      });
      return answer.status === 'read' && isCached ? { ...answer, fromCache: true } : answer;
    },
    async serveMedia(path, request) {
      const type = mediaTypeOf(path);
      if (!type) return null;
      const served = await read(path, (object) => serveStoreObject(object, type, request), {
        signal: request.signal,
        discard: (response) => response.body?.cancel(),
      });
      if (served.status === 'read') return served.value;
      return served.status === 'abandoned' ? new Response(null, { status: 503 }) : null;
    },
    noteStored: (path) => current?.resolver.forget(path),
    suspend() {
      current = null;
    },
    resume() {
      current ??= newGeneration();
    },
  };
}
