import { rpcMethod } from '../../../foundation/edge/declaration.ts';
import { agentId, flag, nonBlankText } from '../../../foundation/validate/namedValidators.ts';
import { rpcNullable, rpcOptional } from '../../../foundation/validate/rpcValidator.ts';

const consentNonce = rpcOptional(nonBlankText);

/** A Bot's app in Microsoft Teams. */
export const teamsAppMethods = {
  getOrvoBotTeamsInstallState: rpcMethod<unknown>().args({
    agentId,
    consentNonce: rpcNullable(nonBlankText),
  }),
  startOrvoBotTeamsConnect: rpcMethod<unknown>().args({
    agentId,
    requestAdminScopes: flag,
    grantScopeTeam: flag,
    forceAccountSelection: rpcOptional(flag),
  }),
  installOrvoBotTeamsApp: rpcMethod<unknown>().args({
    agentId,
    tenantId: rpcNullable(nonBlankText),
    installPersonal: flag,
    consentNonce,
  }),
  reinstallOrvoBotTeamsApp: rpcMethod<unknown>().args({ agentId, consentNonce }),
  uninstallOrvoBotTeamsApp: rpcMethod<unknown>().args({ agentId }),
  disconnectOrvoBotTeamsAccount: rpcMethod<{ stillInstalledAgentIds: string[] }>().args({
    agentId,
    tenantId: nonBlankText,
  }),

  // The user's own account there
  getMicrosoftTeamsAccountLinkStatus: rpcMethod<unknown>().noArgs,
  startMicrosoftTeamsAccountLink: rpcMethod<unknown>().args({
    tenantHint: rpcNullable(nonBlankText),
    accountSlot: nonBlankText,
  }),
  unlinkMicrosoftTeamsAccount: rpcMethod<unknown>().args({ tenantId: nonBlankText }),
};
