import { mkdir, readdir, readFile, rm, rmdir } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { type KeyFilter, passesFilter } from '../../contracts/host/persistenceFilter.ts';
import { writeFileAtomic } from '../../foundation/durable/atomicWrite.ts';
import { TambDomainError } from '../../foundation/errors/domainError.ts';
import { EdgeCallFailure } from '../../foundation/edge/edgeCallFailure.ts';
import { reportDesktopEdgeFailure } from '../../foundation/errors/edgeFailures.ts';
import { findSystemErrno, isMissingPathError } from '../../foundation/errors/errorCause.ts';
import type { TambErrorCode } from '../../foundation/errors/errorCodes.ts';
import { createKeyedTaskQueue } from '../../foundation/tasks/taskQueue.ts';
import { isOneOf } from '../../foundation/validate/records.ts';
import { encodeBase32Name, keyOfBase32Name } from './base32Name.ts';

/**
 * Keeps what the pages want to find again after a restart: texts under keys, each in a file of its own. The name tells
 * the key. One that is too long for a file is cut up, and all its pieces but the last are folders.
 */
export interface ClientPersistenceStore {
  read(key: string): Promise<string | null>;
  readMany(filter: KeyFilter): Promise<Record<string, string>>;
  write(key: string, value: string): Promise<void>;
  remove(key: string): Promise<void>;
  listKeys(prefix: string): Promise<string[]>;
  hasMigrated(): Promise<boolean>;
  /** Takes over what an older version kept in the page. What lies here already is newer. */
  migrate(entries: readonly { key: string; value: string }[]): Promise<void>;
}

class PersistenceKeyRefusedError extends TambDomainError {
  override name = 'PersistenceKeyRefusedError';
}

/** Pages drop old entries to make room when they get this code. */
const STORE_FULL: TambErrorCode = 'TAMB-E0702';
const MIGRATED_MARK = 'migrated';
/** Most file systems take 255 bytes, and a write that isn't done yet has 21 more in its name. */
const FILE_NAMES = /.{1,234}/g;
/** Whole paths have a limit too. */
const LONGEST_NAME = 2000;

export function createClientPersistenceStore(folder: string): ClientPersistenceStore {
  /**
   * A queue for each file in the folder, so that a later value is never overtaken by an earlier one, and for each folder
   * in it, which may go with its last entry.
   */
  const queues = createKeyedTaskQueue();

  const reported = async <T>(leg: string, run: () => Promise<T>): Promise<T> => {
    try {
      return await run();
    } catch (error) {
      reportDesktopEdgeFailure('client-persistence', leg, error);
      if (isOneOf(['ENOSPC', 'EDQUOT'], findSystemErrno(error)))
        throw new EdgeCallFailure({ code: STORE_FULL, detail: 'The disk is full.' });
      throw error;
    }
  };
  const inTurn = async <T>(key: string, leg: string, run: (path: string) => Promise<T>): Promise<T> => {
    const name = encodeBase32Name(key);
    if (name.length > LONGEST_NAME) throw new PersistenceKeyRefusedError('The key is too long');
    const pieces = name.match(FILE_NAMES) ?? [];
    return queues.run(pieces[0] ?? '', () => reported(leg, () => run(join(folder, ...pieces))));
  };

  const read = (key: string) =>
    inTurn(key, 'read', (path) => orWhenMissing<string | null>(readFile(path, 'utf8'), null));
  const write = (key: string, value: string) =>
    inTurn(key, 'write', async (path) => {
      await mkdir(dirname(path), { recursive: true });
      await writeFileAtomic(path, value, { mode: 0o600 });
    });
  const removeEmptyFolders = async (from: string) => {
    try {
      for (let path = from; path !== folder; path = dirname(path)) await rmdir(path);
    } catch {
      // Another entry lies there, or there never was one.
    }
  };
  const remove = (key: string) =>
    inTurn(key, 'remove', async (path) => {
      await rm(path, { force: true });
      await removeEmptyFolders(dirname(path));
    });
  const allKeys = () =>
    reported('list', async () => {
      const names = await wholeNamesIn(folder);
      return names.flatMap((name) => keyOfBase32Name(name) ?? []);
    });
  const markPath = join(folder, MIGRATED_MARK);

  return {
    read,
    write,
    async readMany(filter) {
      const keys = (await allKeys()).filter((key) => passesFilter(key, filter));
      const entries = await Promise.all(keys.map(async (key) => [key, await read(key)] as const));
      return Object.fromEntries(entries.filter((entry): entry is [string, string] => entry[1] !== null));
    },
    remove,
    listKeys: async (prefix) => (await allKeys()).filter((key) => key.startsWith(prefix)),
    hasMigrated: () => reported('read', async () => (await orWhenMissing(readFile(markPath), null)) !== null),
    migrate: (entries) =>
      reported('import', async () => {
        for (const { key, value } of entries) if ((await read(key)) === null) await write(key, value);
        await mkdir(folder, { recursive: true });
        await writeFileAtomic(markPath, '', { mode: 0o600 });
      }),
  };
}

/** A folder that is removed meanwhile counts as empty, and doesn't stop the others from being read. */
async function wholeNamesIn(folder: string): Promise<string[]> {
  const pieces = await orWhenMissing(readdir(folder, { withFileTypes: true }), []);
  const names = pieces.map(async (piece) =>
    piece.isDirectory()
      ? (await wholeNamesIn(join(folder, piece.name))).map((rest) => piece.name + rest)
      : [piece.name],
  );
  return (await Promise.all(names)).flat();
}

async function orWhenMissing<T>(reading: Promise<T>, otherwise: T): Promise<T> {
  try {
    return await reading;
  } catch (error) {
    if (isMissingPathError(error)) return otherwise;
    throw error;
  }
}
