import type { SavedAccounts } from '../../../contracts/host/savedAccounts.ts';
import type { CellView } from '../../../foundation/resources/cell.ts';
import type { ReadState } from '../../../foundation/resources/readState.ts';
import { createHostResource, type HostReadDeps } from '../reads/hostReads.ts';

/** The accounts that have signed in on this computer. */
export interface SavedAccountsStore {
  snapshots: CellView<ReadState<SavedAccounts>>;
  /** Does nothing if the list was read a moment ago. */
  refresh(): Promise<void>;
  reread(): void;
  removeAccount(accountId: string): Promise<SavedAccounts>;
  connect(): void;
  reset(): void;
  dispose(): void;
}

export function createSavedAccountsStore(deps: HostReadDeps): SavedAccountsStore {
  const { desktop } = deps;
  const list = createHostResource(deps, {
    domain: 'usage',
    operation: 'listMivrenAccounts',
    read: () => desktop.listMivrenAccounts(),
    freshMs: 5_000,
  });
  const refresh = () => (list.snapshots.get().status === 'failed' ? list.refresh() : list.load());
  return {
    snapshots: list.snapshots,
    refresh,
    reread: () => void list.refresh(),
    removeAccount: (accountId) => list.write(() => desktop.removeMivrenAccount({ accountId })),
    connect: () => void refresh(),
    reset: list.reset,
    dispose: list.dispose,
  };
}
