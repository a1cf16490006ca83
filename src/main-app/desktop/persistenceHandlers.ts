import type { Page } from '../../desktop-runtime/contract/pages.ts';
import {
  ACCOUNT_CHANGED,
  accountKeyPrefixes,
  GLOBAL_KEY_PREFIX,
} from '../../contracts/host/persistedSlices.ts';
import { EdgeCallFailure } from '../../foundation/edge/edgeCallFailure.ts';
import type { AccountAdmission } from '../accounts/accountAdmission.ts';
import type { MainEdgeHandlers } from '../hostArea.ts';
import type { ClientPersistenceStore } from './clientPersistence.ts';

interface PersistenceHandlerDeps {
  store: ClientPersistenceStore;
  getStatus: AccountAdmission['getStatus'];
  onReadyToClose(page: Page): void;
}

export function persistenceHandlers({ store, getStatus, onReadyToClose }: PersistenceHandlerDeps) {
  /**
   * Refuses to read what another account has kept. A page would take an empty answer for the truth, and write over it.
   */
  const requireOwn = async (beginnings: readonly string[]) => {
    const status = await getStatus();
    const slot = status.kind === 'logged-in' ? status.authId : undefined;
    const own = [GLOBAL_KEY_PREFIX, ...(slot === undefined ? [] : accountKeyPrefixes(slot))];
    if (!beginnings.every((beginning) => own.some((prefix) => beginning.startsWith(prefix))))
      throw new EdgeCallFailure({
        code: ACCOUNT_CHANGED,
        detail: 'This belongs to an account that isn’t signed in.',
      });
  };
  return {
    async readClientPersistence({ key }) {
      await requireOwn([key]);
      return store.read(key);
    },
    async readManyClientPersistence(filter) {
      await requireOwn(filter.include);
      return store.readMany(filter);
    },
    // An account's last writes may arrive when the next account is there already.
    writeClientPersistence: ({ key, value }) => store.write(key, value),
    removeClientPersistence: ({ key }) => store.remove(key),
    async listClientPersistenceKeys({ prefix }) {
      await requireOwn([prefix]);
      return store.listKeys(prefix);
    },
    noteReadyToClose: async (_, { sender }) => onReadyToClose(sender),
    hasMigratedClientPersistence: store.hasMigrated,
    migrateClientPersistence: ({ entries }) => store.migrate(entries),
  } satisfies Partial<MainEdgeHandlers>;
}
