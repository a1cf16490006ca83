// Either transport delivers an upload as one message, in which the consent may come after the content. So the content
// goes to disk as it arrives, and a ticket takes its place in the message, which is then parsed like any other. The
// code that parses it claims the content, and releases it when the request is over.
import { randomBytes, randomUUID } from 'node:crypto';
import { type FileHandle, open, unlink } from 'node:fs/promises';
import { join } from 'node:path';
import { createListeners } from '../../foundation/ports/listeners.ts';
import { collectGarbage } from '../../foundation/system/collectGarbage.ts';
import type { ExecutorRequest, SpooledBytes } from '../executor/executorRequest.ts';
import { DEFAULT_MAX_FILE_BYTES, fileTooLargeText } from '../files/fileLimit.ts';

/** Shorter content stays in its message. */
export const SPOOLED_FROM_BYTES = 256 * 1024;
const MARK_BYTES = 16;
const READ_BYTES = 1024 * 1024;
const BYTES_BETWEEN_COLLECTIONS = 4 * 1024 * 1024;
/** How many uploads are kept. Nobody has consented to them yet, so they mustn't fill the disk. */
const MOST_FILES = 24;

export interface UploadSpool {
  /**
   * Answers with the ticket. Content that is damaged (a piece is an error), too long or impossible to keep is still
   * read to its end: it fails its own request, and not the transport.
   */
  store(pieces: AsyncIterable<Uint8Array | Error>): Promise<Buffer>;
  /** An upload gets its content in place of the ticket. */
  claim(request: ExecutorRequest): ExecutorRequest;
  dropUnclaimed(): void;
  /** The listener is called for each piece. */
  onProgress(listener: () => void): () => void;
}

export function releaseUpload(request: ExecutorRequest): void {
  if (request.kind === 'upload' && 'release' in request.bytes) request.bytes.release();
}

/** The file has no name, so nothing can reach it, and nothing is left of it after a crash. */
async function openNameless(folder: string): Promise<FileHandle> {
  const path = join(folder, `.upload-${randomUUID()}`);
  const file = await open(path, 'wx+', 0o600);
  await unlink(path).catch(async (error: unknown) => {
    await file.close();
    throw error;
  });
  return file;
}

async function* contentOf(file: FileHandle, length: number): AsyncGenerator<Uint8Array> {
  const buffer = Buffer.allocUnsafe(READ_BYTES);
  for (let position = 0; position < length; ) {
    const { bytesRead } = await file.read({ buffer, position });
    if (bytesRead === 0) throw new Error('The upload was cut short on disk.');
    position += bytesRead;
    yield buffer.subarray(0, bytesRead);
  }
}

const LOST: SpooledBytes = {
  length: 0,
  [Symbol.asyncIterator]() {
    throw new Error('The content of the upload was lost.');
  },
  release() {},
};

export function createUploadSpool(folder: string): UploadSpool {
  const unclaimed = new Map<string, SpooledBytes>();
  /** Begins every ticket, so that a late one is never written as a file's content. */
  const mark = randomBytes(MARK_BYTES);
  const files = new Set<FileHandle>();
  const progress = createListeners();

  const release = (file: FileHandle | undefined) => {
    if (file && files.delete(file)) file.close().catch(() => {});
  };

  async function receive(pieces: AsyncIterable<Uint8Array | Error>): Promise<SpooledBytes> {
    let file: FileHandle | undefined;
    let failure: { error: unknown } | undefined;
    let length = 0;
    let collectedAt = 0;
    const append = async (piece: Uint8Array | Error) => {
      if (piece instanceof Error) throw piece;
      if (length > DEFAULT_MAX_FILE_BYTES) throw new Error(fileTooLargeText(length, DEFAULT_MAX_FILE_BYTES));
      if (!file && files.size >= MOST_FILES) throw new Error('Too many uploads are waiting.');
      if (!file) files.add((file = await openNameless(folder)));
      await file.writeFile(piece);
    };
    try {
      for await (const piece of pieces) {
        progress.tell();
        if (!(piece instanceof Error)) length += piece.length;
        if (!failure) await append(piece).catch((error: unknown) => (failure = { error }));
        if (length - collectedAt < BYTES_BETWEEN_COLLECTIONS) continue;
        collectedAt = length;
        collectGarbage();
      }
    } catch (error) {
      release(file);
      throw error;
    }
    if (failure) release(file);
    return {
      length,
      async *[Symbol.asyncIterator]() {
        if (failure) throw failure.error;
        if (file) yield* contentOf(file, length);
      },
      release: () => release(file),
    };
  }

  return {
    async store(pieces) {
      const ticket = Buffer.concat([mark, randomBytes(MARK_BYTES)]);
      unclaimed.set(ticket.toHex(), await receive(pieces));
      return ticket;
    },
    claim(request) {
      if (request.kind !== 'upload' || 'release' in request.bytes) return request;
      if (!mark.equals(request.bytes.subarray(0, MARK_BYTES))) return request;
      const ticket = request.bytes.toHex();
      const bytes = unclaimed.get(ticket) ?? LOST;
      unclaimed.delete(ticket);
      return { ...request, bytes };
    },
    dropUnclaimed() {
      for (const content of unclaimed.values()) content.release();
      unclaimed.clear();
    },
    onProgress: progress.add,
  };
}
