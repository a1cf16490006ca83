import type { RebuildAnswer } from '../../../contracts/host/boxState.ts';
import { AccountChangedFailure } from '../../accounts/backend/accountClients.ts';
import type { AccountTracker } from '../../accounts/accountTracker.ts';
import type { BoxConnector, RecreateOptions, RecreateOutcome } from './connector.ts';

/** Builds the user's box anew, when the user or the app asks for it. */
export interface BoxRecovery {
  recreateComputer(options: RecreateOptions): Promise<RecreateOutcome>;
  forceRecreateComputer(): Promise<RebuildAnswer>;
}

export function createRecreateComputerHandlers({
  accounts,
  connector,
  noteRecreateAccepted,
}: {
  accounts: Pick<AccountTracker, 'generation'>;
  connector: BoxConnector;
  /** Notes that the rebuild was accepted. With null, it can't be followed. */
  noteRecreateAccepted(operationId: string | null): void;
}): BoxRecovery {
  async function noted<Outcome extends RecreateOutcome>(
    asking: Promise<Outcome> | undefined,
    ifUnable: Outcome,
  ): Promise<Outcome> {
    const generation = accounts.generation();
    const outcome = (await asking) ?? ifUnable;
    // The next account's box isn't the one that is being rebuilt.
    if (accounts.generation() !== generation) throw new AccountChangedFailure();
    if (outcome.status === 'started') noteRecreateAccepted(outcome.operationId);
    if (outcome.status === 'started-untrackable') noteRecreateAccepted(null);
    return outcome;
  }
  return {
    recreateComputer: (options) =>
      noted<RecreateOutcome>(connector.recreate?.(options), { status: 'dev-fallback' }),
    forceRecreateComputer: () =>
      noted<RebuildAnswer>(connector.forceRecreate?.(), {
        status: 'rejected',
        failure: { kind: 'backend-unavailable' },
      }),
  };
}
