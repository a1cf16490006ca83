import { rpcMethod } from '../../../foundation/edge/declaration.ts';
import { agentId, flag, nonBlankText } from '../../../foundation/validate/namedValidators.ts';
import { rpcNullable, rpcOptional } from '../../../foundation/validate/rpcValidator.ts';
import type {
  TeamsAccountLinkStart,
  TeamsAccountLinkStatus,
  TeamsConnectStart,
  TeamsInstallResult,
  TeamsInstallState,
  TeamsReinstallResult,
  TeamsUninstallResult,
} from '../teamsApp.ts';

const consentNonce = rpcOptional(nonBlankText);

/** A Bot's app in Microsoft Teams. */
export const teamsAppMethods = {
  getOrvoBotTeamsInstallState: rpcMethod<TeamsInstallState>().args({
    agentId,
    consentNonce: rpcNullable(nonBlankText),
  }),
  startOrvoBotTeamsConnect: rpcMethod<TeamsConnectStart>().args({
    agentId,
    requestAdminScopes: flag,
    grantScopeTeam: flag,
    forceAccountSelection: rpcOptional(flag),
  }),
  installOrvoBotTeamsApp: rpcMethod<TeamsInstallResult>().args({
    agentId,
    tenantId: rpcNullable(nonBlankText),
    installPersonal: flag,
    consentNonce,
  }),
  reinstallOrvoBotTeamsApp: rpcMethod<TeamsReinstallResult>().args({ agentId, consentNonce }),
  uninstallOrvoBotTeamsApp: rpcMethod<TeamsUninstallResult>().args({ agentId }),
  disconnectOrvoBotTeamsAccount: rpcMethod<{ stillInstalledAgentIds: string[] }>().args({
    agentId,
    tenantId: nonBlankText,
  }),

  // The user's own account there
  getMicrosoftTeamsAccountLinkStatus: rpcMethod<TeamsAccountLinkStatus>().noArgs,
  startMicrosoftTeamsAccountLink: rpcMethod<TeamsAccountLinkStart>().args({
    tenantHint: rpcNullable(nonBlankText),
    accountSlot: nonBlankText,
  }),
  unlinkMicrosoftTeamsAccount: rpcMethod<{ unlinked: boolean }>().args({ tenantId: nonBlankText }),
};
