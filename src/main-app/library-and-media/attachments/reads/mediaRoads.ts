import { reportDesktopEdgeFailure } from '../../../../foundation/errors/edgeFailures.ts';
import { mediaTypeOf } from '../../../../foundation/model/files/fileKinds.ts';
import { type ChunkReader, serveChunkedMedia } from '../../served-media/chunkedMedia.ts';
import { serveLocalMediaFile } from '../../served-media/localMedia.ts';
import type { MediaSchemeParts, ServeMedia } from '../../served-media/mediaScheme.ts';
import type { BoxReads } from './readLegs.ts';
import { parseRemotePath } from './storePaths.ts';
import type { AttachmentStoreReader } from './storeReader.ts';

/** How the media scheme reaches attachments. */
export const attachmentMediaRoads = (deps: {
  reader: AttachmentStoreReader;
  box: { legs: BoxReads; backgroundLegs: BoxReads };
  stagingRoot: string;
}): MediaSchemeParts['sources'] => ({
  store: [(request, { path }) => deps.reader.serveMedia(path, request), roadThrough(deps.box.backgroundLegs)],
  box: [roadThrough(deps.box.legs)],
  local: [(request) => serveLocalMediaFile(request, [deps.stagingRoot])],
});

function roadThrough(box: BoxReads): ServeMedia {
  const reader: ChunkReader = {
    async readChunk({ path }, { start: offset, length }) {
      const chunk = await box.readAttachmentChunk({ path, offset, length });
      if (!chunk) return null;
      return {
        data: Buffer.from(chunk.bytesBase64, 'base64'),
        totalSize: chunk.totalSize,
        mime: mediaTypeOf(path),
      };
    },
  };
  return async (request, { path }) => {
    if (!parseRemotePath(path)) return null;
    return serveChunkedMedia(reader, { path }, request).catch((error: unknown) => {
      reportDesktopEdgeFailure('media', 'read', error);
      return new Response(null, { status: 503 });
    });
  };
}
