import { createReadStream } from 'node:fs';
import type { SaveOutcome } from '../../../contracts/host/attachments.ts';
import type { ArgsOf } from '../../../contracts/host/mainEdge.ts';
import { errorClassText } from '../../../foundation/errors/errorText.ts';
import type { AttachmentReadLegs } from '../attachments/reads/readLegs.ts';
import { parseRemotePath } from '../attachments/reads/storePaths.ts';
import { CHUNK_BYTES } from '../attachments/reads/storeReader.ts';
import { downloadFileName } from './downloadName.ts';
import { replaceFile } from './replaceFile.ts';

export interface SaveAttachmentDeps {
  reads: Pick<AttachmentReadLegs, 'readAttachmentChunk'>;
  localStagedPath(path: string): string | null;
  pickTarget(suggestedName: string): Promise<string | null>;
  onEdgeFailure(leg: string, errorClass: string): void;
}

class TransferFailure extends Error {
  override name = 'transfer-failed';
}

/** Saves a file of a conversation where the user says. */
export async function saveBoxAttachment(
  request: ArgsOf<'downloadAttachment'>,
  deps: SaveAttachmentDeps,
): Promise<SaveOutcome> {
  const { reads, localStagedPath, pickTarget } = deps;
  const name = downloadFileName(request.path, request.suggestedName);
  const fail = (errorClass: string): SaveOutcome => {
    deps.onEdgeFailure('download', errorClass);
    return 'failed';
  };
  const path = parseRemotePath(request.path);
  if (!path) return fail('invalid-source');
  try {
    const isStaged = localStagedPath(path) !== null;
    const probe = isStaged
      ? null
      : await reads.readAttachmentChunk({ path, offset: 0, length: 0, opensRead: true });
    if (!isStaged && !probe) return fail('unavailable');
    const target = await pickTarget(name);
    if (!target) return 'cancelled';
    await replaceFile(
      target,
      probe ? downloadFromBoxInChunks(path, probe.totalSize, reads) : createReadStream(path),
    );
    return 'saved';
  } catch (error) {
    return fail(errorClassText(error));
  }
}

async function* downloadFromBoxInChunks(path: string, totalSize: number, reads: SaveAttachmentDeps['reads']) {
  for (let offset = 0; offset < totalSize; ) {
    const chunk = await reads.readAttachmentChunk({
      path,
      offset,
      length: Math.min(CHUNK_BYTES, totalSize - offset),
    });
    const bytes = Buffer.from(chunk?.bytesBase64 ?? '', 'base64');
    offset += bytes.length;
    if (chunk?.totalSize !== totalSize || bytes.length === 0 || offset > totalSize)
      throw new TransferFailure();
    yield bytes;
  }
}
