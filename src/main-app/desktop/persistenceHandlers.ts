import type { Page } from '../../desktop-runtime/contract/pages.ts';
import type { MainEdgeHandlers } from '../hostArea.ts';
import type { ClientPersistenceStore } from './clientPersistence.ts';

interface PersistenceHandlerDeps {
  store: ClientPersistenceStore;
  onReadyToClose(page: Page): void;
}

export const persistenceHandlers = ({ store, onReadyToClose }: PersistenceHandlerDeps) =>
  ({
    readClientPersistence: ({ key }) => store.read(key),
    readManyClientPersistence: store.readMany,
    writeClientPersistence: ({ key, value }) => store.write(key, value),
    removeClientPersistence: ({ key }) => store.remove(key),
    listClientPersistenceKeys: ({ prefix }) => store.listKeys(prefix),
    noteReadyToClose: async (_, { sender }) => onReadyToClose(sender),
    hasMigratedClientPersistence: store.hasMigrated,
    migrateClientPersistence: ({ entries }) => store.migrate(entries),
  }) satisfies Partial<MainEdgeHandlers>;
