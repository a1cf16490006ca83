import type { VaultContact } from '../../../contracts/host/vault.ts';
import { deriveCell } from '../../../foundation/resources/deriveCell.ts';
import { shownValue } from '../../../foundation/resources/readState.ts';
import { createHostResource, type HostReadDeps, refreshIfRead } from '../reads/hostReads.ts';

/** Bots and other computers add items without news of it, so a form that opens later reads again. */
const FRESH_MS = 30_000;

export interface SavedAddress {
  id: string;
  title: string;
  contact: VaultContact;
}

// LATER(vault): saving and removing, the default payment method, and the logins of a team Bot.
export function createVaultStore(deps: HostReadDeps) {
  const credentials = createHostResource(deps, {
    domain: 'vault',
    operation: 'listOrvoBotVaultCredentials',
    read: () => deps.desktop.listOrvoBotVaultCredentials(),
    freshMs: FRESH_MS,
  });
  const { snapshots, load, heal, reset } = credentials;
  const savedAddresses = deriveCell([snapshots], (): SavedAddress[] =>
    (shownValue(snapshots.get()) ?? []).flatMap(({ id, title, contact }) =>
      contact?.line1.trim() ? [{ id, title, contact }] : [],
    ),
  );
  return {
    snapshots,
    /** The contacts that have a street. Empty until they are read, and when they can't be. */
    savedAddresses: savedAddresses.snapshots,
    load,
    /** Something was saved by another way, such as a Bot's form. */
    noteChanged: () => refreshIfRead(credentials),
    noteReconnect: heal,
    reset,
    dispose() {
      savedAddresses.dispose();
      credentials.dispose();
    },
  };
}

export type VaultStore = Pick<
  ReturnType<typeof createVaultStore>,
  'snapshots' | 'savedAddresses' | 'load' | 'noteChanged'
>;
