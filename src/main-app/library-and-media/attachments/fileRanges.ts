import type { FileHandle } from 'node:fs/promises';

/** Gives the part of the buffer that was filled: less than all of it only at the end of the file. */
export async function readInto(buffer: Buffer, file: FileHandle, offset: number): Promise<Buffer> {
  let filled = 0;
  while (filled < buffer.length) {
    const { bytesRead } = await file.read(buffer, filled, buffer.length - filled, offset + filled);
    if (bytesRead === 0) break;
    filled += bytesRead;
  }
  return buffer.subarray(0, filled);
}
