import type { MainEdgeHandlers } from '../hostArea.ts';
import type { ClientPersistenceStore } from './clientPersistence.ts';

export const persistenceHandlers = ({ store }: { store: ClientPersistenceStore }) =>
  ({
    readClientPersistence: ({ key }) => store.read(key),
    readManyClientPersistence: store.readMany,
    writeClientPersistence: ({ key, value }) => store.write(key, value),
    removeClientPersistence: ({ key }) => store.remove(key),
    listClientPersistenceKeys: ({ prefix }) => store.listKeys(prefix),
    hasMigratedClientPersistence: store.hasMigrated,
    migrateClientPersistence: ({ entries }) => store.migrate(entries),
  }) satisfies Partial<MainEdgeHandlers>;
