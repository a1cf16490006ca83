import { ClientError } from '../../../../foundation/resources/clientFailure.ts';
import type { ClientSession } from '../../clientModule.ts';
import { failureCodes } from '../../transport/failureCodes.ts';

/** Held by the caller, which clears `isRunning` when its flow has ended after `staged` or `already-onboarded`. */
export interface StagingState {
  isRunning: boolean;
  accountSlot: string | null;
  agentId: string | null;
}

export interface StagingOperations {
  session: Pick<ClientSession, 'accountSlot' | 'accountScope'>;
  /** Pins the current account. The function that it returns marks that account. */
  beginMarkSeen(): () => Promise<'noted' | 'moved'>;
  isAccountOnboarded(): Promise<boolean>;
  reserveBot(accountSlot: string): string;
}

export type StagingResult =
  | { kind: 'already-running' | 'signed-away' | 'already-onboarded' }
  | { kind: 'staged'; agentId: string; accountSlot: string; account: AbortSignal }
  | { kind: 'failed'; error: unknown };

/** Settles which Bot is to be made for which account, before anything is made. */
export async function stageOnboardingBot(
  state: StagingState,
  operations: StagingOperations,
): Promise<StagingResult> {
  if (state.isRunning) return { kind: 'already-running' };
  const account = operations.session.accountScope();
  const accountSlot = operations.session.accountSlot.get();
  if (accountSlot === null) return { kind: 'signed-away' };
  if (accountSlot !== state.accountSlot) state.agentId = null;
  state.accountSlot = accountSlot;
  state.isRunning = true;

  const giveUp = (result: StagingResult = { kind: 'signed-away' }) => {
    state.isRunning = false;
    return result;
  };
  try {
    if (state.agentId === null) {
      const finishMarking = operations.beginMarkSeen();
      if (await operations.isAccountOnboarded())
        return (await finishMarking()) === 'moved' ? giveUp() : { kind: 'already-onboarded' };
    }
    if (account.aborted) return giveUp();
    state.agentId ??= operations.reserveBot(accountSlot);
    return { kind: 'staged', agentId: state.agentId, accountSlot, account };
  } catch (error) {
    const isAccountChange =
      error instanceof ClientError && error.failure.code === failureCodes.accountChanged;
    return isAccountChange || account.aborted ? giveUp() : giveUp({ kind: 'failed', error });
  }
}
