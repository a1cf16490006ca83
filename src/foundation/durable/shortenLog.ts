import { closeSync, ftruncateSync, openSync, readSync, statSync, writeSync } from 'node:fs';

const LONGEST_BYTES = 2 * 2 ** 20;
const KEPT_BYTES = 2 ** 20;
const NEWLINE = 0x0a;

/**
 * Keeps only the newest lines of a log that has grown too long. It stays the same file, for those who have it open to
 * append.
 */
export function shortenLog(path: string): void {
  const { size } = statSync(path);
  if (size <= LONGEST_BYTES) return;
  const file = openSync(path, 'r+');
  try {
    const chunk = Buffer.alloc(KEPT_BYTES);
    let [from, to] = [size - KEPT_BYTES, 0];
    // Until the end is reached, since somebody may write on meanwhile.
    for (let read = readSync(file, chunk, 0, KEPT_BYTES, from); read > 0; ) {
      const start = to === 0 ? chunk.subarray(0, read).indexOf(NEWLINE) + 1 : 0;
      to += writeSync(file, chunk, start, read - start, to);
      from += read;
      read = readSync(file, chunk, 0, KEPT_BYTES, from);
    }
    ftruncateSync(file, to);
  } finally {
    closeSync(file);
  }
}
