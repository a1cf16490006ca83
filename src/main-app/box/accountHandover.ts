import { reportDesktopEdgeFailure } from '../../foundation/errors/edgeFailures.ts';
import type { AccountTracker, PresentAccount } from '../accounts/accountTracker.ts';
import type { CoordinatorRuntime } from './coordinator/runtime.ts';
import type { LocalExecDaemons } from './daemon/localExecDaemons.ts';

/** Replaces one account's processes on this computer with the next one's. The two must never meet. */
export interface AccountHandover {
  depart(): void;
  arrive(account: PresentAccount): Promise<void>;
}

export function createAccountHandover(deps: {
  accounts: Pick<AccountTracker, 'current'>;
  coordinators: Pick<CoordinatorRuntime, 'serve' | 'whenEnded'>;
  daemons: Pick<LocalExecDaemons, 'retire'>;
  /** Called while the account's coordinator ends: what else is kept for the account has to go now. */
  onDeparted(): void;
  /** Called when nothing of the last account runs any more. */
  onArriving(): void;
  /** Called when the new account's coordinator has been started. */
  onArrived(): void;
}): AccountHandover {
  const { accounts, coordinators, daemons } = deps;
  let retired: Promise<unknown> = Promise.resolve();
  return {
    depart() {
      coordinators.serve(null);
      deps.onDeparted();
      retired = Promise.all([
        coordinators.whenEnded(),
        daemons
          .retire()
          .catch((error: unknown) => reportDesktopEdgeFailure('local-exec', 'account-retire', error)),
      ]);
    },
    async arrive(account) {
      await retired;
      // Somebody else may have come in the meantime.
      if (accounts.current() !== account) return;
      deps.onArriving();
      coordinators.serve(account);
      deps.onArrived();
    },
  };
}
