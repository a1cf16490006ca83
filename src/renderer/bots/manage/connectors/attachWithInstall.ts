import type { McpServerSummary } from '../../../../contracts/host/connectors.ts';
import type { DelegatedAuthRefusal } from '../../../../foundation/model/connectors/delegatedAuthRefusal.ts';
import { ClientError } from '../../../../foundation/resources/clientFailure.ts';
import { captureError } from '../../../platform/errorReports.ts';

export type LoanOutcome =
  | { kind: 'lent' | 'cancelled' }
  /** The user has started another sign-in to the same account for something else, and that one goes on. */
  | { kind: 'replaced' }
  | { kind: 'refused'; refusal: DelegatedAuthRefusal }
  /** The account that was to be lent couldn’t be signed in to. `problem` tells the user why. */
  | { kind: 'signed-out'; problem: string };

interface LoanSteps {
  attach(): Promise<LoanOutcome>;
  /** Gives the servers that the plugin brings, or why there are none. */
  install(): Promise<{ kind: 'installed'; servers: readonly McpServerSummary[] } | LoanOutcome>;
  /** Signs the user in, then tries `attach` again. Resolves to how that ended. */
  signIn(servers: readonly McpServerSummary[], rollBack: () => Promise<void>): Promise<LoanOutcome>;
  uninstall(): Promise<unknown>;
  isCancelled(): boolean;
  /** Aborts when the account changes. The plugin stays then, since the next account may have it too. */
  account: AbortSignal;
  /** Whether the user has the plugin already. */
  hasInstall(): Promise<boolean>;
}

export function loanFailureOf(error: unknown): LoanOutcome {
  const refusal = error instanceof ClientError ? error.failure.delegatedAuthRefusal : undefined;
  if (!refusal) captureError(error, { area: 'bot-accounts', level: 'warning' });
  return { kind: 'refused', refusal: refusal ?? 'failed' };
}

/**
 * Lends the user's account. Without one, installs the plugin and signs in first; a failed attempt leaves nothing
 * behind.
 */
export async function attachWithInstall(steps: LoanSteps): Promise<LoanOutcome> {
  const first = await steps.attach();
  if (first.kind !== 'refused' || first.refusal !== 'no_login') return first;

  const hadInstall = await steps.hasInstall();
  if (steps.isCancelled()) return { kind: 'cancelled' };
  const installed = await steps.install();
  const rollBack = async () => {
    if (hadInstall || steps.account.aborted) return;
    await steps.uninstall().catch((error: unknown) => captureError(error, { area: 'bot-accounts' }));
  };
  if (installed.kind !== 'installed' || steps.isCancelled()) {
    await rollBack();
    return installed.kind === 'installed' ? { kind: 'cancelled' } : installed;
  }
  try {
    return await steps.signIn(installed.servers, rollBack);
  } catch (error) {
    await rollBack();
    return loanFailureOf(error);
  }
}
