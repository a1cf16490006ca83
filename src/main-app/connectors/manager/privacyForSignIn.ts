import type { McpAuthenticateResult } from '../../../contracts/host/connectors.ts';
import type { BackendAccess } from '../../accounts/backend/backendAccess.ts';
import { accessForTeam } from '../../accounts/account-data/dashboard.ts';
import { fetchIsPrivacyModeEnabled } from '../../accounts/account-data/privacyMode.ts';
import type { McpServerRegistry } from '../registry/mcpServerRegistry.ts';
import { reportMcpFailure } from '../reportMcpFailure.ts';

/** A company's books have to be kept out of any training. */
const isBookkeeping = ({ name, pluginDisplayName = '' }: { name: string; pluginDisplayName?: string }) =>
  [name, pluginDisplayName].some((one) => one.replace(/\s/g, '').toLowerCase() === 'quickbooks');

/** Null lets the sign-in go on. */
export function createPrivacyCheck(deps: {
  access: BackendAccess;
  registry: Pick<McpServerRegistry, 'resolveDisplayServer'>;
  isQuickbooksPrivacyOn(): boolean;
}): (serverId: string) => Promise<McpAuthenticateResult | null> {
  const { access, registry } = deps;
  const note = (error: unknown) => {
    reportMcpFailure('auth-watch-note', error);
    return null;
  };
  return async (serverId) => {
    const row = await registry.resolveDisplayServer(serverId).catch(note);
    if (!row || !isBookkeeping(row) || !deps.isQuickbooksPrivacyOn()) return null;
    const required = { status: 'privacy-mode-required', serverName: row.name } as const;
    try {
      if (await fetchIsPrivacyModeEnabled(access)) return null;
      // What the team has chosen holds, and then the user can't change it.
      const isOwnChoicePrivate = await fetchIsPrivacyModeEnabled(accessForTeam(access, undefined));
      return { ...required, enforcedByTeam: isOwnChoicePrivate };
    } catch (error) {
      note(error);
      return { ...required, enforcedByTeam: false, confirmFailed: true };
    }
  };
}
