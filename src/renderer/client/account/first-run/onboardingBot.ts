import { type Clock, realClock } from '../../../../foundation/clock.ts';
import { ClientError } from '../../../../foundation/resources/clientFailure.ts';
import { createDeadlinePolicy } from '../../../../foundation/timing/deadline.ts';
import { createRetryPolicy, RetryExhaustedError } from '../../../../foundation/timing/retry.ts';
import type { CreationWrites } from '../../roster/creation.ts';
import { failureCodes } from '../../transport/failureCodes.ts';
import { clientRefusal } from '../../transport/failures.ts';

/** The Bot that a new account begins with. */
export const ONBOARDING_BOT = {
  shareId: 'orvo-onboarding',
  name: 'Orvo',
  avatarShape: 'flower',
  avatarColor: 'purple',
} as const;

export type ProvisionResult =
  { kind: 'created'; agentId: string } | { kind: 'account-changed' } | { kind: 'failed'; error: unknown };

export interface OnboardingProvisioner {
  /** The same id until the Bot is made, so that no repeat makes a second one. */
  reserve(accountSlot: string): string;
  provision(request: {
    accountSlot: string;
    /** The scope in which it was staged. */
    account: AbortSignal;
    creatorContext?: string;
    wasConnectScreenShown?: boolean;
  }): Promise<ProvisionResult>;
  dispose(): void;
}

const POLICY_NAME = 'onboarding-bot-provision';

export function createOnboardingProvisioner({
  roster,
  mintAgentId = () => crypto.randomUUID(),
  clock = realClock,
}: {
  roster: Pick<CreationWrites, 'createAgentFromTemplate'>;
  mintAgentId?(): string;
  clock?: Clock;
}): OnboardingProvisioner {
  const deadline = createDeadlinePolicy({ name: POLICY_NAME, timeoutMs: 90_000, clock });
  const retry = createRetryPolicy({
    name: POLICY_NAME,
    maxAttempts: 3,
    initialDelayMs: 1_000,
    maxDelayMs: 8_000,
    jitter: 'full',
    shouldRetry: (error) => error instanceof ClientError && error.failure.retry !== null,
    clock,
  });
  const reserved = new Map<string, string>();
  const lifetime = new AbortController();

  const reserve = (accountSlot: string) => {
    const agentId = reserved.get(accountSlot) ?? mintAgentId();
    reserved.set(accountSlot, agentId);
    return agentId;
  };

  return {
    reserve,
    async provision({ accountSlot, account, creatorContext = '', wasConnectScreenShown }) {
      const request = {
        ...ONBOARDING_BOT,
        agentId: reserve(accountSlot),
        expectedActiveVersion: 1,
        isAutomatic: true,
        ...(creatorContext.trim() && { creatorContext: creatorContext.trim() }),
        ...(wasConnectScreenShown && { onboardingConnectScreenShown: true }),
      };
      const attempt = (_: number, signal: AbortSignal) => {
        if (account.aborted) throw clientRefusal(failureCodes.accountChanged, 'The account changed.');
        return roster.createAgentFromTemplate(request, { signal });
      };
      try {
        const { agent } = await deadline.run(
          (signal) => retry.runWithRetry(attempt, signal),
          lifetime.signal,
        );
        reserved.delete(accountSlot);
        return account.aborted ? { kind: 'account-changed' } : { kind: 'created', agentId: agent.id };
      } catch (error) {
        // An attempt may have made the Bot, so the account finds the same id when it comes back.
        if (account.aborted) return { kind: 'account-changed' };
        return { kind: 'failed', error: error instanceof RetryExhaustedError ? error.cause : error };
      }
    },
    dispose: () => lifetime.abort(),
  };
}
