import { reportDesktopEdgeFailure } from '../../foundation/errors/edgeFailures.ts';
import type { AccountTracker, PresentAccount } from '../accounts/accountTracker.ts';
import type { CoordinatorRuntime } from './coordinator/runtime.ts';
import type { LocalExecDaemons } from './daemon/localExecDaemons.ts';

/** Takes the processes on this computer from one account to the next. None of one may meet those of the other. */
export interface AccountHandover {
  depart(): void;
  arrive(account: PresentAccount): Promise<void>;
}

export function createAccountHandover(deps: {
  accounts: Pick<AccountTracker, 'current'>;
  coordinators: Pick<CoordinatorRuntime, 'serve' | 'whenEnded'>;
  daemons: Pick<LocalExecDaemons, 'retire'>;
  /** Its coordinator is on the way out. What else is kept for the account goes now. */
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
