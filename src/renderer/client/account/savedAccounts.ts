import { type CellView, createCell } from '../../../foundation/resources/cell.ts';
import { createSingleFlight } from '../../../foundation/resources/singleFlight.ts';
import type { SavedAccounts } from '../../../contracts/host/savedAccounts.ts';
import type { DesktopClient } from '../transport/desktopClient.ts';

/** The accounts that have signed in on this computer. */
export interface SavedAccountsStore {
  snapshots: CellView<SavedAccounts>;
  refresh(): void;
  connect(): void;
  dispose(): void;
}

const none: SavedAccounts = { accounts: [], activeAccountId: null, corrupt: false };

export function createSavedAccountsStore(
  desktop: Pick<DesktopClient, 'listMivrenAccounts'>,
): SavedAccountsStore {
  const snapshots = createCell(none, { name: 'saved-accounts' });
  const reading = createSingleFlight({
    read: () => desktop.listMivrenAccounts(),
    install: snapshots.set,
    // The list of a moment ago still stands, and the next look reads it again.
    installFailure: () => {},
  });
  const refresh = () => void reading.runLatest();
  return { snapshots, refresh, connect: refresh, dispose: reading.dispose };
}
