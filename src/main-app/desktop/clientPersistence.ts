import { mkdir, readdir, readFile, rm } from 'node:fs/promises';
import { join } from 'node:path';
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

/** Keeps what the pages want to find again after a restart: texts under keys, each in a file of its own. */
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
const LONGEST_FILE_NAME = 255;

export function createClientPersistenceStore(folder: string): ClientPersistenceStore {
  /** A queue for each key, so that a later value is never overtaken by an earlier one. */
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
    if (name.length > LONGEST_FILE_NAME) throw new PersistenceKeyRefusedError('The key is too long');
    return queues.run(key, () => reported(leg, () => run(join(folder, name))));
  };

  const read = (key: string) =>
    inTurn(key, 'read', (path) => orWhenMissing<string | null>(readFile(path, 'utf8'), null));
  const write = (key: string, value: string) =>
    inTurn(key, 'write', async (path) => {
      await mkdir(folder, { recursive: true });
      await writeFileAtomic(path, value, { mode: 0o600 });
    });
  const allKeys = () =>
    reported('list', async () => {
      const names = await orWhenMissing(readdir(folder), []);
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
    remove: (key) => inTurn(key, 'remove', (path) => rm(path, { force: true })),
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

async function orWhenMissing<T>(reading: Promise<T>, otherwise: T): Promise<T> {
  try {
    return await reading;
  } catch (error) {
    if (isMissingPathError(error)) return otherwise;
    throw error;
  }
}
