import { randomInt } from 'node:crypto';
import { closeSync, lstatSync, mkdirSync, openSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { attemptSync } from '../../../foundation/attemptSync.ts';

/** Endless output must not fill the disk. */
const MOST_BYTES = 64 * 1024 * 1024;

export interface OutputFile {
  id: number;
  path: string;
  /** Never throws: a full disk costs the output, not the command. */
  append(text: string): void;
  close(lastLine?: string): void;
}

/** Always a new file in a real folder, so that no link can lead the output elsewhere. */
export function createOutputFile(terminalsFolder: string): OutputFile {
  mkdirSync(terminalsFolder, { recursive: true, mode: 0o700 });
  if (!lstatSync(terminalsFolder).isDirectory()) throw new Error(`Not a folder: ${terminalsFolder}`);
  const id = randomInt(1, 2 ** 31);
  const path = join(terminalsFolder, `${id}.txt`);
  const descriptor = openSync(path, 'wx', 0o600);
  const write = (text: string) => attemptSync(() => writeFileSync(descriptor, text));
  let size = 0;
  return {
    id,
    path,
    append(text) {
      if (size > MOST_BYTES) return;
      size += Buffer.byteLength(text);
      write(size > MOST_BYTES ? '\n[The output is too long. The rest was dropped.]\n' : text);
    },
    close(lastLine) {
      if (lastLine) write(`\n${lastLine}\n`);
      closeSync(descriptor);
    },
  };
}
