import type { AccountAccess } from '../../contracts/host/accountAccess.ts';
import { type BoxMigration, hasMigrationEnded } from '../../contracts/host/boxState.ts';
import { reportDesktopEdgeFailure } from '../../foundation/errors/edgeFailures.ts';
import { structuralEquals } from '../../foundation/resources/structuralEquals.ts';

/** Tries the box again at once when it may be back, since the waits have grown while it was away. */
export interface Reconnecting {
  noteStream(isLive: boolean): void;
  noteMigration(event: BoxMigration): void;
  /** A box that was refused to the account may be open to it now. `isAsked`: the user wants to know. */
  noteAccess(access: AccountAccess, by?: { isAsked: boolean }): void;
  noteAccountDeparted(): void;
}

export function createReconnecting(deps: {
  reconnect(): Promise<unknown>;
  /** Makes the next attempt ask the backend, instead of taking the box for refused. */
  forgetBlock(): void;
}): Reconnecting {
  let isLive = false;
  let lastAccess: AccountAccess | null = null;
  const reconnectIfDown = () => {
    if (isLive) return;
    deps
      .reconnect()
      .catch((error: unknown) => reportDesktopEdgeFailure('coordinator-port', 'reconnect', error));
  };
  return {
    noteStream(isLiveNow) {
      isLive = isLiveNow;
    },
    noteMigration({ phase }) {
      if (hasMigrationEnded(phase)) reconnectIfDown();
    },
    noteAccess(access, { isAsked } = { isAsked: false }) {
      const isNews = lastAccess !== null && !structuralEquals(access, lastAccess);
      lastAccess = access;
      if (!isNews && !isAsked) return;
      deps.forgetBlock();
      reconnectIfDown();
    },
    noteAccountDeparted() {
      lastAccess = null;
    },
  };
}
