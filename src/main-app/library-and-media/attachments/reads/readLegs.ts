import type { AttachmentChunk } from '../../../../contracts/coordinator/methods/attachments.ts';
import type { CoordinatorLegs, MethodArgs } from '../../../../contracts/coordinator/methodTable.ts';
import type { AttachmentText } from '../../../../contracts/host/attachments.ts';
import type { ImageRendition } from '../../../../contracts/host/imageRendition.ts';
import type { ImageConverter, ShownImage } from '../../renditions/showImage.ts';
import type { MediaReadTimer } from './mediaReadTimer.ts';
import { parseAgentAttachmentPath } from './storePaths.ts';
import type { AttachmentStoreReader, StoreRead } from './storeReader.ts';

export type BoxReads = Pick<
  CoordinatorLegs,
  'readAttachmentImage' | 'readAttachmentText' | 'readAttachmentChunk'
>;

type Timer = Pick<MediaReadTimer, 'store' | 'box'>;

/** Reads a file wherever it lies: from the store first, then from the box. Null when neither has it. */
export interface AttachmentReadLegs {
  readAttachmentImage(
    args: MethodArgs<'readAttachmentImage'> & { rendition?: ImageRendition | undefined },
    timer?: Timer,
  ): Promise<ShownImage | null>;
  readAttachmentText(args: MethodArgs<'readAttachmentText'>): Promise<AttachmentText | null>;
  readAttachmentChunk(
    args: MethodArgs<'readAttachmentChunk'>,
    timer?: Timer,
  ): Promise<AttachmentChunk | null>;
}

const untimed: Timer = { store: (stage) => stage, box: (stage) => stage };

export function createAttachmentReadLegs(deps: {
  /** For files that only the box can have. */
  legs: BoxReads;
  artifacts: AttachmentStoreReader;
  /** For files that the store didn't give. Only a caller that is saving one passes legs that wake the box. */
  readsIfAwake: BoxReads;
  images: ImageConverter;
}): AttachmentReadLegs {
  const { legs, artifacts, readsIfAwake, images } = deps;
  async function route<Value>(
    path: string,
    fromStore: () => Promise<StoreRead<Value>>,
    fromBox: (box: BoxReads, isDirect: boolean) => Promise<Value | null>,
    timer = untimed,
  ): Promise<Value | null> {
    if (!parseAgentAttachmentPath(path)) return timer.box(fromBox(legs, true));
    const stored = await timer.store(fromStore());
    if (stored.status === 'read') return stored.value;
    const value = await timer.box(fromBox(readsIfAwake, false));
    // Pages remember a missing file as gone.
    if (!value && stored.status === 'failed') throw new Error('The attachment store could not be read');
    return value;
  }

  return {
    readAttachmentImage: ({ path, rendition, inRoom }, timer) =>
      route(
        path,
        () => artifacts.readImage(path, rendition),
        async (box, isDirect) => {
          const image = await box.readAttachmentImage({ path, ...(isDirect && inRoom && { inRoom }) });
          if (!image) return null;
          const bytes = Buffer.from(image.dataUrl.slice(image.dataUrl.indexOf(',') + 1), 'base64');
          return images.show(bytes, path, rendition);
        },
        timer,
      ),
    readAttachmentText: (args) =>
      route(
        args.path,
        () => artifacts.readText(args.path),
        (box) => box.readAttachmentText(args),
      ),
    readAttachmentChunk: ({ opensRead, ...args }, timer) =>
      route(
        args.path,
        () => artifacts.readChunk(args.path, args.offset, args.length),
        (box, isDirect) => box.readAttachmentChunk({ ...args, ...(isDirect && opensRead && { opensRead }) }),
        timer,
      ),
  };
}
