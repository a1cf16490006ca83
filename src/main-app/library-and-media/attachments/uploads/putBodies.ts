import { createHash } from 'node:crypto';
import type { FileHandle } from 'node:fs/promises';
import type {
  BeginOrvoBotAttachmentUploadResponse as Begun,
  OrvoBotAttachmentUploadRequestTarget as Target,
} from '../../../../proto/duzaziru/v1/attachments_pb.js';
import { readInto } from '../fileRanges.ts';
import { failureAt, StoreUploadFailure } from './uploadFailure.ts';
import type { UploadSession } from './uploadSession.ts';

const PARTS_AT_ONCE = 4;
const PRESIGNED_TOGETHER = 8;

export interface BodyUpload {
  handle: FileHandle;
  sizeBytes: number;
  session: UploadSession;
  signal: AbortSignal;
  /** The file has been read through once, and the sending begins. */
  onRead(): void;
  onProgress(fraction: number): void;
}

async function fill(buffer: Buffer, handle: FileHandle, offset: number): Promise<Buffer> {
  const bytes = await readInto(buffer, handle, offset).catch((error: unknown) => {
    throw failureAt('read', error);
  });
  if (bytes.length < buffer.length) throw new StoreUploadFailure('read', 'file-shrank');
  return bytes;
}

export async function putWhole({ put }: Begun, upload: BodyUpload): Promise<void> {
  const { handle, sizeBytes, session, signal } = upload;
  const body = await fill(Buffer.alloc(sizeBytes), handle, 0);
  upload.onRead();
  let target = put;
  const get = async () => {
    if (!session.isValid(target)) target = (await session.presign([], signal)).put;
    if (!target) throw new StoreUploadFailure('presign', 'missing-put');
    return target;
  };
  await session.put(body, { get, forget: () => (target = undefined) }, signal);
  upload.onProgress(1);
}

/**
 * Each worker has one buffer, so memory holds no more than the parts in flight. Only a part that fails is sent again.
 */
export async function putInParts(begun: Begun, upload: BodyUpload): Promise<void> {
  const { handle, sizeBytes, session } = upload;
  const partSize = Number(begun.partSizeBytes);
  if (!Number.isSafeInteger(partSize) || partSize <= 0 || begun.partCount !== Math.ceil(sizeBytes / partSize))
    throw new StoreUploadFailure('begin', 'part-layout-mismatch');
  const failed = new AbortController();
  const signal = AbortSignal.any([upload.signal, failed.signal]);
  const newBuffer = () => Buffer.alloc(Math.min(partSize, sizeBytes));
  const readPart = (buffer: Buffer, partNumber: number) => {
    signal.throwIfAborted();
    const offset = (partNumber - 1) * partSize;
    return fill(buffer.subarray(0, sizeBytes - offset), handle, offset);
  };

  const firstBuffer = newBuffer();
  /** The digests of the parts that haven't arrived, in ascending order. */
  const pending = new Map<number, Uint8Array>();
  for (let partNumber = 1; partNumber <= begun.partCount; partNumber++)
    pending.set(
      partNumber,
      createHash('sha256')
        .update(await readPart(firstBuffer, partNumber))
        .digest(),
    );
  upload.onRead();

  const targets = createPartTargets(pending, session, signal);
  const queue = [...pending.keys()].values();
  const work = async (buffer: Buffer) => {
    for (const partNumber of queue) {
      await session.put(await readPart(buffer, partNumber), targets(partNumber), signal);
      pending.delete(partNumber);
      upload.onProgress(1 - pending.size / begun.partCount);
    }
  };
  const workers = Array.from({ length: Math.min(PARTS_AT_ONCE, begun.partCount) }, (_, index) =>
    work(index === 0 ? firstBuffer : newBuffer()).catch((error: unknown) => failed.abort(error)),
  );
  await Promise.all(workers);
  failed.signal.throwIfAborted();
}

/** One presign is in flight at a time, and it asks ahead for the parts that come next. */
function createPartTargets(
  pending: ReadonlyMap<number, Uint8Array>,
  session: UploadSession,
  signal: AbortSignal,
) {
  const targets = new Map<number, Target | undefined>();
  let presigning: Promise<void> | null = null;
  const lacksTarget = (partNumber: number) => !session.isValid(targets.get(partNumber));

  const presignFor = async (first: number) => {
    const numbers = [first, ...[...pending.keys()].filter((other) => other !== first && lacksTarget(other))];
    const asked = numbers
      .slice(0, PRESIGNED_TOGETHER)
      .map((partNumber) => ({ partNumber, checksumSha256: pending.get(partNumber) ?? new Uint8Array() }));
    for (const { partNumber, target } of (await session.presign(asked, signal)).parts)
      targets.set(partNumber, target);
    if (lacksTarget(first)) throw new StoreUploadFailure('presign', 'missing-part');
  };

  return (partNumber: number) => ({
    async get() {
      for (;;) {
        const target = targets.get(partNumber);
        if (session.isValid(target)) return target;
        presigning ??= presignFor(partNumber).finally(() => (presigning = null));
        await presigning;
      }
    },
    forget: () => void targets.delete(partNumber),
  });
}
