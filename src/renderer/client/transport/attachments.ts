import type { DesktopBridge } from '../../../contracts/bridges/desktopBridge.ts';
import type { StagingResult } from '../../../contracts/host/attachments.ts';
import { captureError } from '../../platform/errorReports.ts';
import type { BridgeCallOptions } from './bridgeFailures.ts';
import type { HostCalls } from './hostCalls.ts';

/** Makes a small picture of a file. Null for one that has none. */
export type MakeRendition = (filename: string, file: Blob) => Promise<Uint8Array | null>;

export interface StagedFile {
  filename: string;
  file: Blob;
}

export interface AttachmentAdapter
  extends Pick<HostCalls, 'resolveAttachmentMedia' | 'discardStagedAttachment'> {
  /** Puts a file where the host finds it when the message goes out. */
  stageAttachmentFile(staged: StagedFile, options?: BridgeCallOptions): Promise<StagingResult>;
}

export interface AttachmentAdapterDeps {
  calls: HostCalls;
  local: Pick<DesktopBridge['local'], 'pathOf'>;
  makeRendition?: MakeRendition;
}

/** A picture made here while the file is staged spares the host reading the whole file for its preview. */
export function createAttachmentAdapter({
  calls,
  local,
  makeRendition,
}: AttachmentAdapterDeps): AttachmentAdapter {
  const renditions = new Map<string, Promise<Uint8Array | null>>();

  const renditionOf = async ({ filename, file }: StagedFile) => {
    try {
      return (await makeRendition?.(filename, file)) ?? null;
    } catch (error) {
      captureError(error, { area: 'attachment-preview', level: 'warning' });
      return null;
    }
  };
  const stage = async ({ filename, file }: StagedFile, options?: BridgeCallOptions) => {
    const sourcePath = file instanceof File ? await local.pathOf(file) : null;
    return sourcePath === null
      ? calls.stageAttachmentBytes({ filename, bytes: await bytesOf(file) }, options)
      : calls.stageAttachmentPath({ filename, sourcePath }, options);
  };

  return {
    async stageAttachmentFile(staged, options) {
      const rendition = makeRendition && renditionOf(staged);
      const result = await stage(staged, options);
      if (rendition && result.ok) renditions.set(result.path, rendition);
      return result;
    },
    async resolveAttachmentMedia(args, options) {
      if (args.rendition !== 'preview') return calls.resolveAttachmentMedia(args, options);
      const rendition = renditions.get(args.source);
      renditions.delete(args.source);
      const preview = await rendition;
      return calls.resolveAttachmentMedia(preview ? { ...args, preview } : args, options);
    },
    discardStagedAttachment(args, options) {
      renditions.delete(args.path);
      return calls.discardStagedAttachment(args, options);
    },
  };
}

const bytesOf = async (file: Blob) => new Uint8Array(await file.arrayBuffer());
