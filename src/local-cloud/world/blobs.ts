import { createHash } from 'node:crypto';
import { closeSync, mkdirSync, openSync, readSync } from 'node:fs';
import { join } from 'node:path';
import { writeFileAtomicSync } from '../../foundation/durable/atomicWrite.ts';

/** The contents of files, by their digest. They are too large for the saved state. */
export interface Blobs {
  put(bytes: Uint8Array): string;
  read(digest: string, offset: number, length: number): Buffer;
}

const digestOf = (bytes: Uint8Array) => createHash('sha256').update(bytes).digest('hex');

/** Without a folder, they end with the process. */
export const openBlobs = (stateFolder: string | undefined): Blobs =>
  stateFolder === undefined ? blobsInMemory() : blobsIn(join(stateFolder, 'files'));

function blobsInMemory(): Blobs {
  const kept = new Map<string, Buffer>();
  return {
    put(bytes) {
      const digest = digestOf(bytes);
      kept.set(digest, Buffer.from(bytes.buffer, bytes.byteOffset, bytes.length));
      return digest;
    },
    read: (digest, offset, length) => kept.get(digest)?.subarray(offset, offset + length) ?? Buffer.alloc(0),
  };
}

const blobsIn = (folder: string): Blobs => ({
  put(bytes) {
    const digest = digestOf(bytes);
    mkdirSync(folder, { recursive: true, mode: 0o700 });
    writeFileAtomicSync(join(folder, digest), bytes, { mode: 0o600 });
    return digest;
  },
  read(digest, offset, length) {
    const file = openSync(join(folder, digest), 'r');
    try {
      const bytes = Buffer.alloc(length);
      return bytes.subarray(0, readSync(file, bytes, 0, length, offset));
    } finally {
      closeSync(file);
    }
  },
});
