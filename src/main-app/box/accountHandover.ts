import { reportDesktopEdgeFailure } from '../../foundation/errors/edgeFailures.ts';
import type { AccountChange, BoxAccounts } from './boxAccount.ts';
import type { CoordinatorRuntime } from './coordinator/runtime.ts';
import type { LocalExecDaemons } from './daemon/localExecDaemons.ts';

/** Takes the processes on this computer from one account to the next. None of one may meet those of the other. */
export function createAccountHandover(deps: {
  accounts: Pick<BoxAccounts, 'current'>;
  coordinators: Pick<CoordinatorRuntime, 'serve' | 'whenEnded'>;
  daemons: Pick<LocalExecDaemons, 'retire'>;
  /** Its coordinator is on the way out. What else is kept for the account goes now. */
  onDeparted(): void;
  /** Called when nothing of the last account runs any more. */
  onArriving(): void;
  /** Called when the new account's coordinator has been started. */
  onArrived(): void;
}): (change: AccountChange) => Promise<void> {
  const { accounts, coordinators, daemons } = deps;
  let retired: Promise<unknown> = Promise.resolve();
  return async ({ departed, arrived }) => {
    if (departed) {
      coordinators.serve(null);
      deps.onDeparted();
      retired = Promise.all([
        coordinators.whenEnded(),
        daemons
          .retire()
          .catch((error: unknown) => reportDesktopEdgeFailure('local-exec', 'account-retire', error)),
      ]);
    }
    await retired;
    // Somebody else may have come in the meantime.
    if (!arrived || accounts.current() !== arrived) return;
    deps.onArriving();
    coordinators.serve(arrived);
    deps.onArrived();
  };
}
