import { cp, mkdtemp, realpath, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { basename, join } from 'node:path';
import { DatabaseSync } from 'node:sqlite';
import type { MessagesTimings } from '../executor/executorResponse.ts';
import { createMessagesDatabase, type MessagesDatabase } from './database.ts';
import { touchesUsersMessages } from './usersFolder.ts';

const SNAPSHOT_PREFIX = 'messages-snapshot-';

/** Removes the folder if it is the companion's snapshot. Any other folder is read from a copy. */
export async function readDatabaseIn<T>(
  folder: string,
  query: (database: MessagesDatabase) => T,
  timings: MessagesTimings,
): Promise<T> {
  const startedAt = performance.now();
  const source = await realpath(folder);
  const isSnapshot = basename(source).startsWith(SNAPSHOT_PREFIX) && !(await touchesUsersMessages(source));
  const disposable = isSnapshot ? source : await mkdtemp(join(tmpdir(), 'messages-mac-'));
  try {
    if (!isSnapshot) await cp(source, disposable, { recursive: true, dereference: true });
    using sqlite = new DatabaseSync(join(disposable, 'chat.db'), { readOnly: true });
    return query(createMessagesDatabase(sqlite));
  } finally {
    await rm(disposable, { recursive: true, force: true });
    timings.sqliteMs = Math.round(performance.now() - startedAt);
  }
}
