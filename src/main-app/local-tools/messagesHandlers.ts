import { EdgeCallFailure } from '../../foundation/edge/edgeCallFailure.ts';
import { type StandingGrant, standingGrantKeyOf } from '../../foundation/local-tools/grantSet.ts';
import { parseGrantRecipient } from '../../foundation/local-tools/sendTargets.ts';
import type { LocalToolStandingGrants } from '../../foundation/local-tools/recipientAndAppGrants.ts';
import type { DesktopSettingsStore } from '../../main-core/settings/settingsStore.ts';
import type { MainEdgeHandlers } from '../hostArea.ts';

export interface MessagesHandlerDeps {
  grants: LocalToolStandingGrants;
  settings: Pick<
    DesktopSettingsStore,
    | 'getActiveAccountScope'
    | 'getMessagesCapabilities'
    | 'setMessagesCapabilities'
    | 'getMacMailSendEnabled'
    | 'setMacMailSendEnabled'
  >;
  isMac: boolean;
}

const action = 'send-imessage';

const recipientsOf = (grants: readonly StandingGrant[], accountScope: string) =>
  grants.flatMap((grant) =>
    grant.scope === 'subject' && grant.action === action && grant.accountScope === accountScope
      ? {
          recipient: grant.recipient,
          grantedAtMs: grant.grantedAtMs,
          ...(grant.recipientName && { recipientName: grant.recipientName }),
        }
      : [],
  );

/** What Bots may do with Messages and Mail, and whom they may text without asking. */
export function messagesHandlers({ grants, settings, isMac }: MessagesHandlerDeps) {
  const requireMac = () => {
    if (!isMac)
      throw new EdgeCallFailure({
        code: 'source/capability-unavailable',
        detail: 'Messages and Mail need a Mac.',
      });
  };
  return {
    getMessagesCapabilities: async () => settings.getMessagesCapabilities(),
    async setMessagesCapabilities(capabilities) {
      requireMac();
      settings.setMessagesCapabilities(capabilities);
      return settings.getMessagesCapabilities();
    },
    getMacMailSendEnabled: async () => isMac && settings.getMacMailSendEnabled(),
    async setMacMailSendEnabled({ enabled }) {
      requireMac();
      settings.setMacMailSendEnabled(enabled);
      return settings.getMacMailSendEnabled();
    },
    async listMessagesAllowedRecipients() {
      const accountScope = settings.getActiveAccountScope();
      return accountScope === undefined ? [] : recipientsOf(await grants.list(), accountScope);
    },
    async revokeMessagesAllowedRecipient(named) {
      const accountScope = settings.getActiveAccountScope();
      if (accountScope === undefined) return [];
      const recipient = parseGrantRecipient(named.recipient);
      const key = recipient && standingGrantKeyOf({ scope: 'subject', action, accountScope, recipient });
      return recipientsOf(await (key ? grants.revoke(key) : grants.list()), accountScope);
    },
  } satisfies Partial<MainEdgeHandlers>;
}
