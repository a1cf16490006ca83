import { randomInt } from 'node:crypto';
import { closeSync, lstatSync, mkdirSync, openSync, readdirSync, rmSync, writeFileSync } from 'node:fs';
import { dirname, join, resolve } from 'node:path';
import { attemptSync } from '../../foundation/attemptSync.ts';
import { DAY_MS } from '../../foundation/timing/durations.ts';

/** Endless output must not fill the disk. */
const MOST_BYTES = 64 * 1024 * 1024;
const KEEP_MS = 7 * DAY_MS;
/** The user may have a folder of the same name, so only what looks exactly like ours is ever removed. */
const OUR_NAME = /^[12]\d{9}\.txt$/;
const OUR_MODE = 0o600;

export interface OutputFile {
  id: number;
  path: string;
  /** Never throws: a full disk costs the output, not the command. */
  append(text: string): void;
  close(lastLine?: string): void;
}

/** The files in the terminals folder, which all accounts share. */
export interface OutputFiles {
  /** Always a new file in a real folder, so that no link can lead the output elsewhere. */
  create(owner: string): OutputFile;
  /** False also for the files of an earlier daemon. A relative path starts at the root. */
  isOwnedBy(owner: string, path: string): boolean;
}

export function openOutputFiles(terminalsFolder: string): OutputFiles {
  const owners = new Map<string, string>();
  const openPaths = new Set<string>();

  const removeOld = () => {
    for (const name of readdirSync(terminalsFolder).filter((one) => OUR_NAME.test(one))) {
      const path = join(terminalsFolder, name);
      const found = lstatSync(path);
      const isOurs = found.isFile() && (process.platform === 'win32' || (found.mode & 0o777) === OUR_MODE);
      if (!isOurs || openPaths.has(path) || Date.now() - found.mtimeMs < KEEP_MS) continue;
      rmSync(path);
      owners.delete(path);
    }
  };

  return {
    isOwnedBy: (owner, path) => owners.get(resolve(dirname(terminalsFolder), path)) === owner,
    create(owner) {
      mkdirSync(terminalsFolder, { recursive: true, mode: 0o700 });
      if (!lstatSync(terminalsFolder).isDirectory()) throw new Error(`Not a folder: ${terminalsFolder}`);
      attemptSync(removeOld);
      const id = randomInt(10 ** 9, 2 ** 31);
      const path = join(terminalsFolder, `${id}.txt`);
      const descriptor = openSync(path, 'wx', OUR_MODE);
      owners.set(path, owner);
      openPaths.add(path);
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
          openPaths.delete(path);
          if (lastLine) write(`\n${lastLine}\n`);
          closeSync(descriptor);
        },
      };
    },
  };
}
