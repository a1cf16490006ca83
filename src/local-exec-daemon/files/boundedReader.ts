import type { FileHandle } from 'node:fs/promises';
import { errorMessage } from '../../foundation/errors/errorText.ts';
import { fileTooLargeText } from './fileLimit.ts';

const FILE_CHUNK_BYTES = 1024 * 1024;

export type BoundedRead =
  { kind: 'data'; data: Uint8Array; last: boolean } | { kind: 'error'; error: string };

/** Reads a file chunk by chunk, up to a limit. `read` never throws. */
export class BoundedFileReader {
  readonly #open: () => Promise<FileHandle>;
  readonly #maxBytes: number;
  #opening: Promise<FileHandle> | undefined;
  /** Some files claim to be empty and aren't: without a size, only an empty chunk ends the file. */
  #size: number | undefined;
  #sent = 0;
  #isClosed = false;

  constructor(open: () => Promise<FileHandle>, maxBytes: number) {
    this.#open = open;
    this.#maxBytes = maxBytes;
  }

  async read(): Promise<BoundedRead> {
    try {
      if (this.#isClosed) throw new Error('The file is closed.');
      const isFirst = this.#opening === undefined;
      const handle = await (this.#opening ??= this.#open());
      if (isFirst) {
        const stats = await handle.stat();
        if (stats.isFile() && stats.size > 0) this.#size = stats.size;
      }
      // Nothing is gained by sending most of a file that is known not to fit.
      if (this.#size !== undefined && this.#size > this.#maxBytes) return this.#tooLarge(this.#size);
      const buffer = Buffer.allocUnsafeSlow(
        Math.min(FILE_CHUNK_BYTES, (this.#size ?? Infinity) - this.#sent),
      );
      const { bytesRead } = await handle.read(buffer, 0, buffer.length, null);
      if (this.#sent + bytesRead > this.#maxBytes) return this.#tooLarge(this.#sent + bytesRead);
      this.#sent += bytesRead;
      return {
        kind: 'data',
        data: buffer.subarray(0, bytesRead),
        last: bytesRead === 0 || this.#sent === this.#size,
      };
    } catch (error) {
      return { kind: 'error', error: errorMessage(error) };
    }
  }

  async close(): Promise<void> {
    if (this.#isClosed) return;
    this.#isClosed = true;
    await this.#opening?.then((handle) => handle.close()).catch(() => {});
  }

  #tooLarge(size: number): BoundedRead {
    return { kind: 'error', error: fileTooLargeText(size, this.#maxBytes) };
  }
}
