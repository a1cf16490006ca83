import type { RebuildAnswer } from '../../../contracts/host/boxState.ts';
import type { BoxConnector, RecreateOptions, RecreateOutcome } from './connector.ts';

/** Builds the user's box anew, when the user or the app asks for it. */
export interface BoxRecovery {
  recreateComputer(options: RecreateOptions): Promise<RecreateOutcome>;
  forceRecreateComputer(): Promise<RebuildAnswer>;
}

export function createRecreateComputerHandlers({
  connector,
  noteRecreateAccepted,
}: {
  connector: BoxConnector;
  /** Notes that the rebuild was accepted. With null, it can't be followed. */
  noteRecreateAccepted(operationId: string | null): void;
}): BoxRecovery {
  const noted = <Outcome extends RecreateOutcome>(outcome: Outcome): Outcome => {
    if (outcome.status === 'started') noteRecreateAccepted(outcome.operationId);
    if (outcome.status === 'started-untrackable') noteRecreateAccepted(null);
    return outcome;
  };
  return {
    recreateComputer: async (options) =>
      noted<RecreateOutcome>((await connector.recreate?.(options)) ?? { status: 'dev-fallback' }),
    forceRecreateComputer: async () =>
      noted<RebuildAnswer>(
        (await connector.forceRecreate?.()) ?? {
          status: 'rejected',
          failure: { kind: 'backend-unavailable' },
        },
      ),
  };
}
