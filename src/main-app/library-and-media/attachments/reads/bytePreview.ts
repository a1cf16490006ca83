import { open } from 'node:fs/promises';
import type { AttachmentBytes, AttachmentBytesAnswer } from '../../../../contracts/host/attachments.ts';
import type { ArgsOf } from '../../../../contracts/host/mainEdge.ts';
import { isMissingPathError } from '../../../../foundation/errors/errorCause.ts';
import { fileKindOf, mediaTypeOf } from '../../../../foundation/model/files/fileKinds.ts';
import { TEXT_READ_LIMIT } from '../../../../foundation/model/files/textPreview.ts';
import { isOneOf } from '../../../../foundation/validate/records.ts';
import { withoutAbsent } from '../../../../foundation/withoutAbsent.ts';
import { readInto } from '../fileRanges.ts';
import type { AttachmentReadLegs } from './readLegs.ts';
import { parseAgentAttachmentPath, parseRemotePath } from './storePaths.ts';
import { CHUNK_BYTES } from './storeReader.ts';

const PREVIEW_BYTE_CAP = 32 * 1024 * 1024;
/** Larger files are loaded from an address. */
const INLINE_LIMIT = 1024 * 1024;

type Request = Omit<ArgsOf<'readAttachmentBytes'>, 'viewSlot'>;

const previewKindNeedsBytes = (kind: string) => kind !== 'video' && kind !== 'archive';

export interface BytePreviewDeps {
  reads: Pick<AttachmentReadLegs, 'readAttachmentChunk'>;
  localStagedPath(path: string): string | null;
  /** Where the page can fetch a file of the store or the box. */
  addressOf(source: 'store' | 'box', path: string): string;
}

/** The bytes that a viewer needs. Null for a file that is gone, changed under the read, or has no such viewer. */
export async function readAttachmentBytesCapped(
  request: Request,
  { reads, localStagedPath, addressOf }: BytePreviewDeps,
): Promise<AttachmentBytesAnswer | null> {
  const { maxBytes = 0 } = request;
  const path = parseRemotePath(request.path);
  const kind = fileKindOf(request.path);
  if (!path || !previewKindNeedsBytes(kind)) return null;
  const sizeCap = maxBytes >= 1 ? Math.min(Math.floor(maxBytes), PREVIEW_BYTE_CAP) : PREVIEW_BYTE_CAP;
  const readLimit = isOneOf(['text', 'markdown'], kind) ? TEXT_READ_LIMIT : sizeCap;
  return localStagedPath(path)
    ? readLocalBytes(path, sizeCap, readLimit)
    : readRemoteBytes({ ...request, path }, { sizeCap, readLimit, reads, addressOf });
}

export async function readLocalBytes(
  path: string,
  sizeCap: number,
  readLimit = sizeCap,
): Promise<AttachmentBytes | null> {
  try {
    await using file = await open(path);
    const { size } = await file.stat();
    if (size > sizeCap) return { kind: 'too-large', size };
    const wanted = Math.min(size, readLimit);
    const bytes = await readInto(Buffer.alloc(wanted), file, 0);
    return bytes.length === wanted ? { kind: 'bytes', bytes, size } : null;
  } catch (error) {
    if (isMissingPathError(error)) return null;
    throw error;
  }
}

async function readRemoteBytes(
  { path, agentId, knownSize }: Request,
  {
    sizeCap,
    readLimit,
    reads,
    addressOf,
  }: Pick<BytePreviewDeps, 'reads' | 'addressOf'> & { sizeCap: number; readLimit: number },
): Promise<AttachmentBytesAnswer | null> {
  const file = { path, ...withoutAbsent({ agentId }) };
  // With the size known, a small file costs one call.
  const expected = knownSize !== undefined && knownSize <= sizeCap ? Math.max(0, Math.floor(knownSize)) : 0;
  const length = Math.min(expected, CHUNK_BYTES, readLimit);
  const first = await reads.readAttachmentChunk({ ...file, offset: 0, length, opensRead: true });
  if (!first) return null;
  const facts = { size: first.totalSize, ...withoutAbsent({ resolvedName: first.resolvedName }) };
  if (facts.size > sizeCap) return { kind: 'too-large', ...facts };
  if (facts.size > INLINE_LIMIT && facts.size <= readLimit && mediaTypeOf(path)) {
    const src = addressOf(parseAgentAttachmentPath(path) ? 'store' : 'box', path);
    return { kind: 'address', src, ...facts };
  }

  const bytes = Buffer.alloc(Math.min(facts.size, readLimit));
  let offset = facts.size === knownSize ? bytes.write(first.bytesBase64, 'base64') : 0;
  while (offset < bytes.length) {
    const chunk = await reads.readAttachmentChunk({
      ...file,
      offset,
      length: Math.min(CHUNK_BYTES, bytes.length - offset),
    });
    if (!chunk?.bytesBase64 || chunk.totalSize !== facts.size) return null;
    offset += bytes.write(chunk.bytesBase64, offset, 'base64');
  }
  return { kind: 'bytes', bytes, ...facts };
}
