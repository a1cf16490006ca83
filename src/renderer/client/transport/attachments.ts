import type { DesktopBridge } from '../../../contracts/bridges/desktopBridge.ts';
import type { StagingResult } from '../../../contracts/host/attachments.ts';
import { captureError, reportOutcome } from '../../platform/errorReports.ts';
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

/** Bytes cross to the host as text, and the page is blocked while that text is made. */
const PIECE_BYTES = 512 * 1024;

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
  const stageBytes = async ({ filename, file }: StagedFile, options?: BridgeCallOptions) => {
    const pieceAt = (start: number) => bytesOf(file.slice(start, start + PIECE_BYTES));
    const stageFirst = async (name: string) =>
      calls.stageAttachmentBytes({ filename: name, bytes: await pieceAt(0) }, options);
    if (file.size <= PIECE_BYTES) return stageFirst(filename);
    // The host judges a file by its name, so the pieces are joined under a name that says nothing.
    const gathered = await stageFirst('pieces');
    if (!gathered.ok) return gathered;
    const { path } = gathered;
    try {
      for (let start = PIECE_BYTES; start < file.size; start += PIECE_BYTES)
        await calls.extendStagedAttachment({ path, bytes: await pieceAt(start) }, options);
      return await calls.stageAttachmentPath({ filename, sourcePath: path }, options);
    } finally {
      reportOutcome('discard-attachment', calls.discardStagedAttachment({ path }));
    }
  };
  const stage = async (staged: StagedFile, options?: BridgeCallOptions) => {
    const { filename, file } = staged;
    const sourcePath = file instanceof File ? await local.pathOf(file) : null;
    return sourcePath === null
      ? stageBytes(staged, options)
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
