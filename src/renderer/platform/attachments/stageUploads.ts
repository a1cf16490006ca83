import type { StagingResult } from '../../../contracts/host/attachments.ts';
import {
  type AttachmentLimits,
  STORE_ATTACHMENT_LIMITS,
} from '../../../foundation/model/files/attachmentLimits.ts';
import { plainFileName } from '../../../foundation/model/files/plainFileName.ts';
import { type UploadRefusal, uploadNoticeText } from './uploadNotice.ts';

export interface Landing {
  path: string;
  /** Files that were given after this one and have landed already: it belongs before them. */
  landedMatesDroppedAfter: string[];
}

export interface UploadBatch {
  files: readonly File[];
  stage(name: string, file: File): Promise<StagingResult>;
  onLanded(landing: Landing): void;
  memory?: {
    rememberName(path: string, name: string): void;
    rememberSize(path: string, sizeBytes: number): void;
  };
  limits?: AttachmentLimits;
}

/** Stages all files at once. The result comes when each has landed or was refused. */
export async function stageUploads(batch: UploadBatch): Promise<{ notice: string | null }> {
  const { files, stage, onLanded, memory, limits = STORE_ATTACHMENT_LIMITS } = batch;
  const landed: (string | undefined)[] = [];

  const stageOne = async (file: File, position: number): Promise<UploadRefusal | null> => {
    const filename = fileNameOf(file);
    if (file.size > limits.forName(filename)) return { filename, reason: 'too-large' };
    const result = await stage(filename, file).catch(() => ({ ok: false, reason: 'failed' }) as const);
    if (!result.ok) return { filename, reason: result.reason };
    const { path } = result;
    memory?.rememberName(path, filename);
    memory?.rememberSize(path, file.size);
    landed[position] = path;
    const landedMatesDroppedAfter = landed.slice(position + 1).filter((mate) => mate !== undefined);
    onLanded({ path, landedMatesDroppedAfter });
    return null;
  };

  const refusals = await Promise.all(files.map(stageOne));
  return {
    notice: uploadNoticeText(
      refusals.filter((refusal) => refusal !== null),
      limits,
    ),
  };
}

/** A pasted file often has no name. */
export function fileNameOf(file: File): string {
  const name = plainFileName(file.name).trim();
  if (name) return name;
  const extension = /^[a-z]+\/([a-z0-9]+)/.exec(file.type)?.[1];
  return extension ? `attachment.${extension}` : 'attachment';
}
