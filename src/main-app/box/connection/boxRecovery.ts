import type { BoxConnector, RecreateOptions, RecreateOutcome } from './connector.ts';

/** Builds the user's box anew, when the user or the app asks for it. */
export interface BoxRecovery {
  recreateComputer(options: RecreateOptions): Promise<RecreateOutcome>;
  forceRecreateComputer(): Promise<RecreateOutcome>;
}

export function createRecreateComputerHandlers({
  connector,
  noteRecreateAccepted,
}: {
  connector: BoxConnector;
  /** With null, the rebuild can't be followed. */
  noteRecreateAccepted(operationId: string | null): void;
}): BoxRecovery {
  const noted = (outcome: RecreateOutcome): RecreateOutcome => {
    if (outcome.status === 'started') noteRecreateAccepted(outcome.operationId);
    if (outcome.status === 'started-untrackable') noteRecreateAccepted(null);
    return outcome;
  };
  return {
    recreateComputer: async (options) =>
      noted((await connector.recreate?.(options)) ?? { status: 'dev-fallback' }),
    forceRecreateComputer: async () =>
      noted(
        (await connector.forceRecreate?.()) ?? {
          status: 'rejected',
          failure: { kind: 'backend-unavailable' },
        },
      ),
  };
}
