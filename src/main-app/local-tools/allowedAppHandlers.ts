import { EdgeCallFailure } from '../../foundation/edge/edgeCallFailure.ts';
import { type StandingGrant, standingGrantKeyOf } from '../../foundation/local-tools/grantSet.ts';
import { parseGrantRecipient } from '../../foundation/local-tools/sendTargets.ts';
import type { MainEdgeHandlers } from '../hostArea.ts';
import type { ConsentDeps } from './consentHandlers.ts';

const allowedAppsOf = (grants: readonly StandingGrant[], accountScope: string) =>
  grants.flatMap((grant) =>
    grant.scope === 'subject' && grant.action === 'use-app' && grant.accountScope === accountScope
      ? { bundleId: grant.recipient, ...(grant.recipientName && { name: grant.recipientName }) }
      : [],
  );

/** The apps that Bots may drive without asking. */
export function allowedAppHandlers({
  grants,
  settings,
  hasComputerUse,
}: Pick<ConsentDeps, 'grants' | 'settings'> & { hasComputerUse: boolean }) {
  const scopeWithComputerUse = () => {
    if (!hasComputerUse)
      throw new EdgeCallFailure({ code: 'source/capability-unavailable', detail: 'Using apps needs a Mac.' });
    return settings.getActiveAccountScope();
  };
  return {
    async listComputerUseAllowedApps() {
      const accountScope = scopeWithComputerUse();
      return accountScope === undefined ? [] : allowedAppsOf(await grants.list(), accountScope);
    },
    async revokeComputerUseAllowedApp({ bundleId }) {
      const accountScope = scopeWithComputerUse();
      if (accountScope === undefined) return [];
      const recipient = parseGrantRecipient(bundleId);
      const key =
        recipient && standingGrantKeyOf({ scope: 'subject', action: 'use-app', accountScope, recipient });
      return allowedAppsOf(await (key ? grants.revoke(key) : grants.list()), accountScope);
    },
  } satisfies Partial<MainEdgeHandlers>;
}
