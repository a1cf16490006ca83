import { closeSync, constants, openSync } from 'node:fs';
import { mkdtemp, rm } from 'node:fs/promises';
import { Socket } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { spawnPromise } from '../exec/runHelperProgram.ts';

const BATCH = 16;

/** The descriptors of both ends. */
export interface Pipe {
  read: number;
  write: number;
}

const spare: Pipe[] = [];

/**
 * What Node calls a pipe is a socket, and on Linux `echo > /dev/stderr` fails with one. Only another program can make
 * real ones, so they are made in batches. Undefined where they aren't needed or can't be had.
 */
export async function takeOutputPipes(): Promise<[stdout: Pipe, stderr: Pipe] | undefined> {
  if (process.platform !== 'linux') return undefined;
  if (spare.length < 2) await makeBatch().catch(() => {});
  return spare.length < 2 ? undefined : [spare.pop()!, spare.pop()!];
}

/** Takes back pipes that no child has been given. */
export const returnOutputPipes = (pipes: Pipe[] = []): void => void spare.push(...pipes);

/** Reads the pipe, once a child has the writing end. */
export function readerOf({ read, write }: Pipe): Socket {
  closeSync(write);
  return new Socket({ fd: read, readable: true, writable: false });
}

async function makeBatch(): Promise<void> {
  const folder = await mkdtemp(join(tmpdir(), 'mivren-pipes-'));
  try {
    const paths = Array.from({ length: BATCH }, (_, index) => join(folder, String(index)));
    await spawnPromise('/usr/bin/mkfifo', ['-m', '600', ...paths], { env: {} });
    for (const path of paths)
      spare.push({
        read: openSync(path, constants.O_RDONLY | constants.O_NONBLOCK),
        write: openSync(path, constants.O_WRONLY),
      });
  } finally {
    await rm(folder, { recursive: true, force: true });
  }
}
