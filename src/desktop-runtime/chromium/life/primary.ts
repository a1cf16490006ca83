import { mkdirSync, rmSync } from 'node:fs';
import { createServer, type Server, type Socket } from 'node:net';
import { join } from 'node:path';
import { DatabaseSync } from 'node:sqlite';
import { createListeners } from '../../../foundation/ports/listeners.ts';
import { shortPathOf } from '../../../foundation/system/shortPathOf.ts';
import type { Life } from '../../contract/life.ts';
import { announceStart, HEARD, type Start } from './announceStart.ts';

export interface Primary extends Pick<Life, 'onSecondStart'> {
  /** True for the one instance that serves the folder. False: another one does, and has been told of this start. */
  claim(dataFolder: string, start: Start): boolean;
}

const SOCKET_NAME = 'primary.sock';
const LOCK_NAME = 'primary.lock';
const LOCK_WAIT_MS = 10_000;
const LONGEST_START = 1024 * 1024;

export function createPrimary(): Primary {
  const starts = createListeners<[string[], string]>();
  /** Starts that came before anybody listened. */
  let early: Start[] = [];
  let isPrimary = false;

  const hear = (start: Start) => {
    if (starts.count === 0) early.push(start);
    else starts.tell(start.argv, start.cwd);
  };

  return {
    claim(dataFolder, start) {
      if (isPrimary) return true;
      mkdirSync(dataFolder, { recursive: true, mode: 0o700 });
      const release = lock(join(dataFolder, LOCK_NAME));
      try {
        const path = join(shortPathOf(dataFolder), SOCKET_NAME);
        while (!isPrimary) {
          isPrimary = serve(path, hear);
          if (isPrimary) break;
          const answer = announceStart(path, start);
          if (answer === 'heard') return false;
          // Left behind by a process that was killed.
          if (answer === 'nobody') rmSync(path, { force: true });
        }
        return true;
      } finally {
        release();
      }
    },
    onSecondStart(fn) {
      const stop = starts.add(fn);
      const waiting = early;
      early = [];
      waiting.forEach(hear);
      return stop;
    },
  };
}

/**
 * Two starts that both find a dead socket must not both replace it. Node has no file locks of its own, but a
 * transaction holds one, which ends with the process at the latest.
 */
function lock(path: string): () => void {
  try {
    const database = new DatabaseSync(path, { timeout: LOCK_WAIT_MS });
    database.exec('BEGIN EXCLUSIVE');
    return () => database.close();
  } catch {
    // Some file systems know no locks, and the app must start there too.
    return () => {};
  }
}

/** Served until the process ends, since a start during a quit must still find its primary. */
function serve(path: string, hear: (start: Start) => void): boolean {
  const server: Server = createServer((socket) => receiveStart(socket, hear));
  // This event tells later what `listening` says at once.
  server.on('error', () => {});
  server.listen(path);
  if (!server.listening) return false;
  server.unref();
  process.once('exit', () => server.close());
  return true;
}

function receiveStart(socket: Socket, hear: (start: Start) => void): void {
  let text = '';
  socket.setEncoding('utf8');
  socket.on('error', () => {});
  socket.on('data', (part: string) => {
    text += part;
    if (text.length > LONGEST_START) return void socket.destroy();
    if (!text.endsWith('\n')) return;
    const start = readStart(text);
    if (!start) return void socket.destroy();
    socket.end(HEARD);
    hear(start);
  });
}

function readStart(text: string): Start | null {
  try {
    const { argv, cwd } = JSON.parse(text) as Partial<Record<keyof Start, unknown>>;
    const isStart = Array.isArray(argv) && argv.every((arg) => typeof arg === 'string');
    return isStart && typeof cwd === 'string' ? { argv, cwd } : null;
  } catch {
    return null;
  }
}
