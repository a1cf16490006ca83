import type { AttachmentMedia } from '../../../../contracts/host/attachments.ts';
import type { ArgsOf } from '../../../../contracts/host/mainEdge.ts';
import { fileKindOf } from '../../../../foundation/model/files/fileKinds.ts';
import { withoutAbsent } from '../../../../foundation/withoutAbsent.ts';
import type { MediaSource } from '../../served-media/mediaAddress.ts';
import type { ShownImage } from '../../renditions/showImage.ts';
import type { StagingFolder } from '../staging/stagingFolder.ts';
import type { MediaReadTimer } from './mediaReadTimer.ts';
import type { AttachmentReadLegs } from './readLegs.ts';
import { parseAgentAttachmentPath, parseRemotePath } from './storePaths.ts';

export interface ResolveMediaDeps {
  reads: AttachmentReadLegs;
  staging: StagingFolder;
  startTimer(): MediaReadTimer;
  addressOf(source: MediaSource, path: string): string;
}

/** Pictures come as data, at the size asked for; sounds and films as an address that a player can seek in. */
export async function resolveAttachmentMedia(
  { source, rendition, inRoom, preview }: ArgsOf<'resolveAttachmentMedia'>,
  { reads, staging, startTimer, addressOf }: ResolveMediaDeps,
): Promise<AttachmentMedia | null> {
  const path = parseRemotePath(source);
  const kind = fileKindOf(source);
  if (!path || (kind !== 'image' && kind !== 'video' && kind !== 'audio')) return null;
  const playable = (from: MediaSource): AttachmentMedia => ({ kind, src: addressOf(from, path) });

  if (staging.localStagedPath(path)) {
    if (kind === 'image') return imageMediaOf(await staging.showImage(path, rendition, preview));
    return (await staging.has(path)) ? playable('local') : null;
  }

  const timer = startTimer();
  const read = { mediaKind: kind, rendition: rendition?.split('-')[0] ?? 'original' };
  try {
    if (kind === 'image') {
      const image = await reads.readAttachmentImage({ path, rendition, inRoom }, timer);
      timer.finish({ ...read, outcome: image ? 'read' : 'missing' });
      return imageMediaOf(image);
    }
    const probe = await reads.readAttachmentChunk({ path, offset: 0, length: 0, opensRead: true }, timer);
    timer.finish({
      ...read,
      outcome: probe ? 'read' : 'missing',
      ...(probe && { sizeBytes: probe.totalSize }),
    });
    return probe && playable(parseAgentAttachmentPath(path) ? 'store' : 'box');
  } catch (error) {
    timer.finish({ ...read, outcome: 'failed' });
    throw error;
  }
}

function imageMediaOf(image: ShownImage | null): AttachmentMedia | null {
  if (!image) return null;
  const { dataUrl: src, width, height, scale } = image;
  return {
    kind: 'image',
    src,
    ...(width !== null && height !== null && { width, height }),
    ...withoutAbsent({ scale }),
  };
}
