import { type KeyFilter, passesFilter } from '../../../contracts/host/persistenceFilter.ts';
import { edgeCodes } from '../../../foundation/edge/edgeCallFailure.ts';
import { ClientError } from '../../../foundation/resources/clientFailure.ts';
import { captureError } from '../../platform/errorReports.ts';
import type { HostCalls } from '../transport/hostCalls.ts';
import type { LastWrites, StoredText } from './lastWrites.ts';
import { handOverResidue, openResidue, type Residue } from './residue.ts';
import { createStagedEntries, type StagedEntries } from './stagedEntries.ts';

/** Texts under keys, which the host keeps for the pages. */
export interface ClientPersistenceStore {
  unmigratedResidue(): Promise<Residue | null>;
  /** Reads all that the filter lets through at once; until the release, reads are answered from there. */
  stage(filter: KeyFilter): { loaded: Promise<void>; release(): void };
  stagedEntriesFor(key: string): ReadonlyMap<string, string> | null;
  read(key: string): Promise<string | null>;
  write(key: string, text: string): Promise<void>;
  remove(key: string): Promise<void>;
  /** The entry is written, perhaps by another window: what was staged of it no longer counts. */
  noteWritten(key: string): void;
  listKeys(prefix: string): Promise<string[]>;
}

export type PersistenceCalls = Pick<
  HostCalls,
  | 'readClientPersistence'
  | 'readManyClientPersistence'
  | 'writeClientPersistence'
  | 'removeClientPersistence'
  | 'listClientPersistenceKeys'
  | 'hasMigratedClientPersistence'
  | 'migrateClientPersistence'
>;

/** A call that was lost on its way is made again: here it does no harm if the host had heard the first one. */
async function surely<T>(call: () => Promise<T>): Promise<T> {
  try {
    return await call();
  } catch (error) {
    if (error instanceof ClientError && error.failure.code === edgeCodes.transport) return call();
    throw error;
  }
}

export function createClientPersistence(
  desktop: PersistenceCalls,
  olderStorage: Storage | null = null,
  lastWrites: LastWrites | null = null,
): ClientPersistenceStore {
  const send = (key: string, text: StoredText) =>
    surely(() =>
      text === null
        ? desktop.removeClientPersistence({ key })
        : desktop.writeClientPersistence({ key, value: text }),
    );
  /**
   * Until this has settled, the host's entries are older than what this window has shown. What was left goes through
   * `keep` again, since this page may be reloaded as well.
   */
  const caughtUp = Promise.all(
    lastWrites
      ?.takeLeft()
      .map(([key, text]) =>
        lastWrites
          .keep(key, text, () => send(key, text))
          .catch((error: unknown) => captureError(error, { area: 'client-persistence', level: 'warning' })),
      ) ?? [],
  );
  const keep = (key: string, text: StoredText, store: () => Promise<void>) => {
    const storeInTurn = () => caughtUp.then(store);
    return lastWrites ? lastWrites.keep(key, text, storeInTurn) : storeInTurn();
  };
  const residue = olderStorage && openResidue(olderStorage);
  let migrating: Promise<boolean> | null = null;
  let staged: StagedEntries | null = null;

  const migrated = () => {
    if (!residue) return Promise.resolve(true);
    migrating ??= handOverResidue(residue, desktop).then((isDone) => {
      // The next one to ask tries again.
      if (!isDone) migrating = null;
      return isDone;
    });
    return migrating;
  };
  const unmigratedResidue = async () => ((await migrated()) ? null : residue);

  const readWindow = async (filter: KeyFilter) => {
    await caughtUp;
    const [left, kept] = await Promise.all([
      unmigratedResidue(),
      surely(() => desktop.readManyClientPersistence(filter)),
    ]);
    const missing = left?.entries().filter(([key]) => passesFilter(key, filter)) ?? [];
    return new Map([...missing, ...Object.entries(kept)]);
  };

  return {
    unmigratedResidue,
    stage(filter) {
      const window = createStagedEntries(filter);
      staged = window;
      return {
        loaded: readWindow(filter).then(window.fill, () => {
          // Each key is then read by itself, and its reader gets the error.
        }),
        release() {
          if (staged === window) staged = null;
        },
      };
    },
    stagedEntriesFor: (key) => staged?.entriesFor(key) ?? null,
    async read(key) {
      const entries = staged?.entriesFor(key);
      if (entries) return entries.get(key) ?? null;
      await caughtUp;
      const kept = await surely(() => desktop.readClientPersistence({ key }));
      return kept ?? (await unmigratedResidue())?.read(key) ?? null;
    },
    write(key, value) {
      staged?.noteWritten(key);
      return keep(key, value, async () => {
        await migrated();
        await send(key, value);
      });
    },
    remove(key) {
      staged?.noteWritten(key);
      return keep(key, null, async () => {
        (await unmigratedResidue())?.remove(key);
        await send(key, null);
      });
    },
    noteWritten: (key) => staged?.noteWritten(key),
    async listKeys(prefix) {
      const known = staged?.keysUnder(prefix);
      if (known) return known;
      await caughtUp;
      const kept = await surely(() => desktop.listClientPersistenceKeys({ prefix }));
      const left = (await unmigratedResidue())?.entries().map(([key]) => key) ?? [];
      return [...new Set([...kept, ...left.filter((key) => key.startsWith(prefix))])];
    },
  };
}
