import type { AccountAccess } from '../../contracts/host/accountAccess.ts';
import { type BoxMigration, hasMigrationEnded } from '../../contracts/host/boxState.ts';
import { reportDesktopEdgeFailure } from '../../foundation/errors/edgeFailures.ts';
import { structuralEquals } from '../../foundation/resources/structuralEquals.ts';

/** Has the box tried again at once when it may be back, since the waits have grown while it was away. */
export interface Reconnecting {
  noteStream(isLive: boolean): void;
  noteMigration(event: BoxMigration): void;
  /** A box that was refused to the account may be open to it now. */
  noteAccess(access: AccountAccess): void;
  noteAccountDeparted(): void;
}

export function createReconnecting(reconnect: () => Promise<unknown>): Reconnecting {
  let isLive = false;
  let lastAccess: AccountAccess | null = null;
  const reconnectIfDown = () => {
    if (isLive) return;
    reconnect().catch((error: unknown) => reportDesktopEdgeFailure('coordinator-port', 'reconnect', error));
  };
  return {
    noteStream(isLiveNow) {
      isLive = isLiveNow;
    },
    noteMigration({ phase }) {
      if (hasMigrationEnded(phase)) reconnectIfDown();
    },
    noteAccess(access) {
      if (lastAccess && !structuralEquals(access, lastAccess)) reconnectIfDown();
      lastAccess = access;
    },
    noteAccountDeparted() {
      lastAccess = null;
    },
  };
}
