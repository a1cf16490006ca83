import { randomUUID } from 'node:crypto';
import type { CoordinatorLegs } from '../../../../contracts/coordinator/methodTable.ts';
import { isUnknownToBox } from '../../../box/coordinator/mainDataLegs.ts';
import { readInto } from '../fileRanges.ts';
import type { UploadRequest } from './storeUploader.ts';

const BOX_CHUNK_BYTES = 1024 * 1024;

export type BoxUploads = Pick<CoordinatorLegs, 'uploadAttachment' | 'uploadAttachmentChunk'>;

/** Gives the file's path in the box. */
export async function uploadToBox(request: UploadRequest, box: BoxUploads): Promise<string> {
  const { agentId, filename, handle, sizeBytes, signal } = request;
  try {
    return await uploadToBoxInChunks(request, box);
  } catch (error) {
    if (!isUnknownToBox(error)) throw error;
    const bytesBase64 = (await readInto(Buffer.alloc(sizeBytes), handle, 0)).toString('base64');
    return (await box.uploadAttachment({ agentId, filename, bytesBase64 }, { signal })).committedPath;
  }
}

async function uploadToBoxInChunks(request: UploadRequest, box: BoxUploads): Promise<string> {
  const { agentId, filename, handle, sizeBytes: totalSize, signal, onProgress } = request;
  const upload = { agentId, uploadId: randomUUID(), filename, totalSize };
  const buffer = Buffer.alloc(Math.min(BOX_CHUNK_BYTES, totalSize));
  for (let offset = 0; offset < totalSize; ) {
    signal.throwIfAborted();
    const bytes = await readInto(buffer.subarray(0, totalSize - offset), handle, offset);
    if (bytes.length === 0) throw new Error('staged attachment shrank during commit');
    const chunk = { ...upload, offset, bytesBase64: bytes.toString('base64') };
    const { committedPath } = await box.uploadAttachmentChunk(chunk, { signal });
    offset += bytes.length;
    onProgress(offset / totalSize);
    if (committedPath) return committedPath;
  }
  throw new Error('host took the last chunk without committing');
}
