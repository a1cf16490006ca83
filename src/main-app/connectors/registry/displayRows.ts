import type { McpServerAccount } from '../../../contracts/host/connectors.ts';
import { type McpServerConfig, mcpServerConfig } from '../../../foundation/mcp/mcpConfig.ts';
import { orvoServerId } from '../../../foundation/mcp/serverIds.ts';
import type { McpServerStatus } from '../../../foundation/mcp/serverStatus.ts';
import { normalizeMcpAccountKey } from '../../../foundation/model/connectors/mcpAccountKey.ts';
import { withoutAbsent } from '../../../foundation/withoutAbsent.ts';
import {
  type GetAvailableMcpServersResponse_McpServerInfo as McpServerInfo,
  McpServedBy,
} from '../../../proto/duzaziru/v1/connectors_pb.js';
import { McpPolicyBlockedReason } from '../../../proto/duzaziru/v1/mcp_calls_pb.js';
import type { McpDisplayServer } from './displayServer.ts';

const SERVED_BY = new Map<McpServedBy, McpDisplayServer['servedBy']>([
  [McpServedBy.ORVO, 'orvo'],
  [McpServedBy.MIVREN, 'mivren'],
]);

const ifTrue = (value: boolean | undefined): true | undefined => (value ? true : undefined);
const ifFilled = (value: string | undefined): string | undefined => value || undefined;

/** Servers that the product itself serves have no number of their own. */
export const rowIdOf = ({ id, servedBy, serverIdentifier = '' }: McpServerInfo): string =>
  servedBy === McpServedBy.ORVO ? orvoServerId(serverIdentifier) : String(id);

export function toDisplayServer(info: McpServerInfo, id: string): McpDisplayServer {
  const accounts = displayServerAccounts(info);
  return {
    id,
    name: info.name,
    serverIdentifier: info.serverIdentifier ?? '',
    isTeamServer: info.isTeamServer,
    disabledByTeamAdminPolicy: info.disabledByTeamAdminPolicy,
    ...withoutAbsent({
      config: configOf(info),
      needsGrant: ifTrue(info.needsGrant),
      accounts: accounts.length > 0 ? accounts : undefined,
      hasDefaultSlotToken: info.userHasAccessToken,
      hasStaticCredentialHeaders: ifTrue(info.hasStaticCredentialHeaders),
      needsPluginSetup: ifTrue(info.needsPluginSetup),
      servedBy: SERVED_BY.get(info.servedBy),
      mivrenScmProvider: ifFilled(info.mivrenScmProvider),
      credentialIsMivrenAccount: ifTrue(info.credentialIsMivrenAccount),
      mergeConnectorId: ifFilled(info.mergeConnectorId),
      singleAccount: ifTrue(info.singleAccount),
      dataCenters:
        info.dataCenters.length > 0 ? info.dataCenters.map(({ id, label }) => ({ id, label })) : undefined,
      logoUrl: URL.parse(info.logoUrl ?? '')?.protocol === 'https:' ? info.logoUrl : undefined,
      pluginId: info.pluginId ? String(info.pluginId) : undefined,
      pluginDisplayName: ifFilled(info.pluginDisplayName),
      pluginTeam: info.pluginTeam,
      managedByTeamPluginPolicy: ifTrue(info.managedByTeamPluginPolicy),
      isRequired: ifTrue(info.isRequired),
      blockedReason: info.blockedReason ? McpPolicyBlockedReason[info.blockedReason] : undefined,
      disabledByUser: ifTrue(!info.enabled),
    }),
  };
}

function configOf({ command, args, url, type }: McpServerInfo): McpServerConfig | undefined {
  const declared = command
    ? { command, args }
    : { url, ...((type === 'http' || type === 'sse') && { type }) };
  const checked = mcpServerConfig.check(declared, []);
  return checked.ok ? checked.value : undefined;
}

const displayServerAccounts = ({ accounts }: Pick<McpServerInfo, 'accounts'>): McpServerAccount[] =>
  accounts.flatMap((account) => {
    const accountKey = normalizeMcpAccountKey(account.accountKey);
    if (accountKey === '') return [];
    return [
      {
        accountKey,
        hasToken: account.userHasAccessToken,
        ...withoutAbsent({
          serverIdentifier: ifFilled(account.serverIdentifier),
          accountEmail: ifFilled(account.accountEmail),
          displayName: ifFilled(account.displayName),
          displayDetail: ifFilled(account.displayDetail),
        }),
      },
    ];
  });

export const isTurnedOff = (row: McpDisplayServer): boolean =>
  row.disabledByTeamAdminPolicy || row.disabledByUser === true;

/** Nobody is asked about such a row: it says itself why it can't be used, or has no identifier to ask by. */
export const isWithheld = (row: McpDisplayServer): boolean =>
  isTurnedOff(row) || row.needsGrant === true || row.serverIdentifier === '';

/** The backend says nothing about a server that asks for no sign-in, and then nothing is missing. */
export const holdsCredential = ({
  accounts,
  hasDefaultSlotToken,
  hasStaticCredentialHeaders,
}: McpDisplayServer): boolean =>
  accounts
    ? accounts.some(({ hasToken }) => hasToken)
    : hasStaticCredentialHeaders === true || hasDefaultSlotToken !== false;

/** Status of a row that no listing mentions. */
export function unlistedServerStatus(row: McpDisplayServer): McpServerStatus {
  if (row.disabledByTeamAdminPolicy)
    return {
      status: 'disabledByTeamAdminPolicy',
      statusDetail: {
        kind: 'disabled_by_team_admin',
        ...(row.blockedReason && { reason: row.blockedReason }),
      },
    };
  if (row.disabledByUser || row.serverIdentifier === '') return { status: 'disconnected' };
  return holdsCredential(row)
    ? { status: 'needsGrant', statusDetail: { kind: 'grant_required' } }
    : { status: 'needsAuth', statusDetail: { kind: 'authentication_required' } };
}
