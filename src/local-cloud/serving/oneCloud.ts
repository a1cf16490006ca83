import { mkdirSync, rmSync } from 'node:fs';
import { createConnection, createServer, type Socket } from 'node:net';
import { join } from 'node:path';
import { DatabaseSync } from 'node:sqlite';
import { setTimeout as wait } from 'node:timers/promises';
import { shortPathOf } from '../../foundation/system/shortPathOf.ts';

/** The other processes that tried to become the cloud of the same folder. */
export interface Audience {
  /** The first line says where the cloud is, and is kept for those who come later. */
  tell(line: string): void;
  /** Resolves when nobody else uses the cloud any longer. */
  gone(): Promise<void>;
}

const RETRY_MS = 50;
const LONG_WAIT_MS = 15_000;
const SQLITE_BUSY = 5;

/**
 * Two clouds in one folder would each save their world over the other's. So only the first process gets an audience,
 * and has to be the cloud. Any other passes on what the cloud tells until its own reader or the cloud is gone, and then
 * gets null.
 */
export async function becomeCloudOf(folder: string): Promise<Audience | null> {
  mkdirSync(folder, { recursive: true, mode: 0o700 });
  const socketPath = join(shortPathOf(folder), 'cloud.sock');
  // The cloud there may still be starting, or about to end. One that is stuck has to be ended by hand.
  const note = setTimeout(
    () => console.error(`Still waiting for another local cloud, which uses ${folder} but doesn't answer.`),
    LONG_WAIT_MS,
  );
  while (!lock(join(folder, 'cloud.lock'))) {
    if (await passOn(socketPath, () => clearTimeout(note))) return null;
    await wait(RETRY_MS);
  }
  clearTimeout(note);
  return openAudience(socketPath);
}

/**
 * Node has no file locks of its own, but an SQLite transaction holds one, which ends with the process at the latest.
 */
function lock(path: string): boolean {
  const database = new DatabaseSync(path);
  try {
    database.exec('BEGIN EXCLUSIVE');
    // This also keeps the database from being collected, which would end the transaction.
    process.once('exit', () => database.close());
    return true;
  } catch (error) {
    database.close();
    // Some file systems have no locks, and a cloud must start there too.
    return (error as { errcode?: number }).errcode !== SQLITE_BUSY;
  }
}

/** Passes on what the cloud there tells. False when it has told nothing. */
function passOn(path: string, onAnswer: () => void): Promise<boolean> {
  return new Promise((resolve) => {
    const cloud = createConnection(path);
    cloud.once('data', onAnswer);
    cloud.on('error', () => {});
    cloud.on('close', () => resolve(cloud.bytesRead > 0));
    cloud.pipe(process.stdout, { end: false });
  });
}

function openAudience(path: string): Audience {
  const guests = new Set<Socket>();
  let first: string | undefined;
  const server = createServer((guest) => {
    guests.add(guest);
    guest.on('error', () => {});
    guest.on('close', () => guests.delete(guest));
    // A socket reports its end only while it is being read.
    guest.resume();
    if (first !== undefined) guest.write(first);
  });
  // Left behind by a cloud that was killed.
  rmSync(path, { force: true });
  server.listen(path);
  return {
    tell(line) {
      first ??= `${line}\n`;
      for (const guest of guests) guest.write(`${line}\n`);
    },
    async gone() {
      while (guests.size > 0) await wait(RETRY_MS);
      server.close();
    },
  };
}
