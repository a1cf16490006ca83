import { reportDesktopEdgeFailure } from '../../foundation/errors/edgeFailures.ts';
import { createListeners } from '../../foundation/ports/listeners.ts';
import type { AuthStatus } from '../../contracts/host/authStatus.ts';
import { createTaskQueue } from '../../foundation/tasks/taskQueue.ts';
import type { AccountScoping } from './accountScoping.ts';
import type { TambMivrenAuthService } from './auth/authService.ts';

/** Stands between the sign-in and all that follows from it: pages, box and settings meet admitted accounts only. */
export interface AccountAdmission {
  getStatus(): Promise<AuthStatus>;
  subscribe(fn: (status: AuthStatus) => void): () => void;
}

export function createAccountAdmission({
  auth,
  scoping,
}: {
  auth: Pick<TambMivrenAuthService, 'getStatus' | 'subscribe' | 'revokeForAccountRefusal'>;
  scoping: AccountScoping;
}): AccountAdmission {
  const listeners = createListeners<[AuthStatus]>();
  let newest: AuthStatus | null = null;
  let admitted: AuthStatus = { kind: 'logging-in' };
  /** Undefined until the app has found out whether somebody is signed in. */
  let slot: string | null | undefined;
  const turns = createTaskQueue();

  const admit = async (status: AuthStatus): Promise<AuthStatus> => {
    if (status.kind === 'logged-out') scoping.parkAccount();
    if (status.kind !== 'logged-in' || status.authId === undefined || status.authId === slot) return status;
    const isRestored = slot === undefined;
    const outcome = scoping.authorizeAndScopeAccount(status.authId, { isRestored });
    if (outcome === 'bound') return status;
    scoping.parkAccount();
    const refusal = outcome === 'owner-mismatch' ? 'account-refused' : 'claim-needs-startup';
    return (await auth.revokeForAccountRefusal(refusal)).status;
  };

  const takeTurn = async (status: AuthStatus) => {
    // Somebody else has signed in before this one's turn came.
    if (status !== newest) return;
    try {
      admitted = await admit(status);
    } catch (error) {
      reportDesktopEdgeFailure('mivren-auth', 'account-admission', error);
      // Nobody can tell whose data lies here. The credentials stay for the next start.
      const refused: AuthStatus = { kind: 'logged-out', cause: 'claim-needs-startup' };
      admitted = status.kind === 'logged-in' ? refused : status;
    }
    if (admitted.kind === 'logged-in') slot = admitted.authId ?? null;
    if (admitted.kind === 'logged-out') slot = null;
    listeners.tell(admitted);
  };
  const take = (status: AuthStatus) => {
    newest = status;
    void turns.run(() => takeTurn(status));
  };
  auth.subscribe(take);

  return {
    subscribe: listeners.add,
    async getStatus() {
      if (!newest) {
        const status = await auth.getStatus();
        // What has been published meanwhile is newer.
        if (!newest) take(status);
      }
      await turns.settled();
      return admitted;
    },
  };
}
