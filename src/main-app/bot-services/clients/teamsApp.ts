import { create } from '@bufbuild/protobuf';
import { Code } from '@connectrpc/connect';
import type { ArgsOf } from '../../../contracts/host/mainEdge.ts';
import {
  TEAMS_SERVER_NOT_READY,
  type TeamsBotStatus,
  type TeamsConnectStart,
  type TeamsInstallResult,
  type TeamsInstallState,
  type TeamsOwnerTenant,
  type TeamsReinstallResult,
  type TeamsUninstallResult,
} from '../../../contracts/host/teamsApp.ts';
import { isHttpExternalUrl } from '../../../foundation/validate/webUrl.ts';
import { withoutAbsent } from '../../../foundation/withoutAbsent.ts';
import {
  type GetOrvoBotTeamsInstallStateResponse,
  GetOrvoBotTeamsInstallStateResponseSchema,
  type OrvoBotTeamsBotStatus,
  OrvoBotTeamsBotStatusReason as Reason,
  OrvoBotTeamsConsentResult as Consent,
  OrvoBotTeamsInstallState as State,
  type OrvoBotTeamsTenant,
  OrvoBotTeamsTeamReadiness as Readiness,
  TeamsAppMethods,
} from '../../../proto/duzaziru/v1/teams_app_pb.js';
import { serviceOf } from '../../../proto/serviceOf.ts';
import { isConnectError } from '../../accounts/backend/connectErrors.ts';
import { type BotClientDeps, botClient, namesOf, readEnum, requireField } from './botClient.ts';
import { type Dashboard, enablementOf, pageOnDashboard } from './teamsDashboard.ts';

/** A Bot's app in Microsoft Teams. The backend does the work; this asks and reports. */
export interface OrvoBotTeamsClient {
  getInstallState(request: { agentId: string; consentNonce?: string }): Promise<TeamsInstallState>;
  startConnect(request: ArgsOf<'startOrvoBotTeamsConnect'>): Promise<TeamsConnectStart>;
  install(request: ArgsOf<'installOrvoBotTeamsApp'>): Promise<TeamsInstallResult>;
  reinstall(request: ArgsOf<'reinstallOrvoBotTeamsApp'>): Promise<TeamsReinstallResult>;
  uninstall(agentId: string): Promise<TeamsUninstallResult>;
  disconnect(request: ArgsOf<'disconnectOrvoBotTeamsAccount'>): Promise<{ stillInstalledAgentIds: string[] }>;
}

export const TeamsService = serviceOf('duzaziru.v1.OrvoBotService', TeamsAppMethods);

const STATES = namesOf(State);
const statusOf = (procedure: string, state: number) => readEnum({ procedure, field: 'state' }, state, STATES);

const REASONS = namesOf(Reason);
const CONSENTS = namesOf(Consent);
const READINESS = namesOf(Readiness);

export function createTeamsClient(deps: BotClientDeps, dashboard: Dashboard): OrvoBotTeamsClient {
  const { service, callOptions } = botClient(TeamsService, deps);

  const getInstallState: OrvoBotTeamsClient['getInstallState'] = async (request) =>
    installStateOf(
      await service()
        .getOrvoBotTeamsInstallState(request, callOptions)
        .catch((error: unknown) => {
          // An older backend would give the same answer to each further try.
          if (!isConnectError(error, Code.Unimplemented)) throw error;
          return create(GetOrvoBotTeamsInstallStateResponseSchema, {
            state: State.UNAVAILABLE,
            failureReason: TEAMS_SERVER_NOT_READY,
          });
        }),
      dashboard,
    );

  return {
    getInstallState,

    async startConnect({ forceAccountSelection, ...request }) {
      const procedure = 'StartOrvoBotTeamsConnect';
      const reply = await service().startOrvoBotTeamsConnect(
        { ...request, ...(forceAccountSelection && { forceAccountSelection }) },
        callOptions,
      );
      return {
        consentUrl: requireField(procedure, 'consent URL', reply.consentUrl),
        nonce: requireField(procedure, 'nonce', reply.nonce),
        adminConsentUrl: reply.adminConsentUrl || null,
      };
    },

    async install({ agentId, tenantId, installPersonal, consentNonce }) {
      const reply = await service().installOrvoBotTeamsApp(
        { agentId, installPersonal, ...withoutAbsent({ tenantId: tenantId ?? undefined, consentNonce }) },
        callOptions,
      );
      const kind = statusOf('InstallOrvoBotTeamsApp', reply.state);
      switch (kind) {
        case 'installed':
        case 'update_pending':
          return installedOf(await getInstallState({ agentId }));
        case 'connected':
        case 'app_created': {
          if (reply.tenants.length > 0)
            return { kind: 'tenant_required', tenants: reply.tenants.map(ownerTenantOf) };
          const { rejectionNote } = await getInstallState({ agentId });
          return rejectionNote === null
            ? { kind: 'failed', reason: reply.failureReason ?? '' }
            : { kind: 'rejected', note: rejectionNote };
        }
        case 'removed_in_teams':
          return { kind: 'removed' };
        default:
          return { kind };
      }
    },

    async reinstall({ agentId, consentNonce }) {
      const reply = await service().reinstallOrvoBotTeamsApp(
        { agentId, ...withoutAbsent({ consentNonce }) },
        callOptions,
      );
      const status = statusOf('ReinstallOrvoBotTeamsApp', reply.state);
      switch (status) {
        case 'unsupported_harness':
        case 'not_connected':
        case 'pending_admin_approval':
          return { kind: status };
        case 'not_published':
        case 'unavailable':
          return { kind: 'failed', reason: status };
        default: {
          const reason = reply.failureReason;
          if (!reason) return { kind: 'updated' };
          if (reason !== 'teams_submit_blocked') {
            // Some reasons only say that nothing is left to do. The state shows that, whatever the reason is called.
            const state = await getInstallState({ agentId });
            if (state.definitionUpdateInReview) return { kind: 'update_in_review' };
            if (state.status === 'installed' && !state.definitionUpdateNeeded) return { kind: 'up_to_date' };
          }
          return { kind: 'failed', reason };
        }
      }
    },

    async uninstall(agentId) {
      const reply = await service().uninstallOrvoBotTeamsApp({ agentId }, callOptions);
      const status = statusOf('UninstallOrvoBotTeamsApp', reply.state);
      switch (status) {
        case 'unsupported_harness':
        case 'not_connected':
          return { kind: status };
        case 'installed':
        case 'update_pending':
        case 'pending_admin_approval':
        case 'provisioning':
        case 'unavailable':
          return { kind: 'failed', reason: status };
        default:
          return { kind: 'removed', catalogRemovalPendingAdmin: reply.catalogRemovalPendingAdmin };
      }
    },

    async disconnect(request) {
      const reply = await service().disconnectOrvoBotTeamsAccount(request, callOptions);
      return { stillInstalledAgentIds: reply.stillInstalledAgentIds };
    },
  };
}

const timeOf = (atMs: bigint | undefined) => (atMs === undefined ? null : Number(atMs));
const usableUrl = (url: string | undefined) => (url && isHttpExternalUrl(url) ? url : undefined);

function installStateOf(reply: GetOrvoBotTeamsInstallStateResponse, dashboard: Dashboard): TeamsInstallState {
  const { teamAdminGrant: grant, connectedAccount: account, teamEnablement } = reply;
  return {
    status: statusOf('GetOrvoBotTeamsInstallState', reply.state),
    tenant: reply.tenantId
      ? { tenantId: reply.tenantId, displayName: reply.tenantDisplayName || null }
      : null,
    catalogAppId: reply.catalogAppId ?? null,
    managerIsAdmin: reply.managerIsAdmin,
    teamAdminGrant: grant
      ? {
          grantedBy: grant.grantedByDisplayName,
          grantedAt: Number(grant.grantedAtMs),
          tenantId: grant.tenantId,
        }
      : null,
    installedTeams: reply.installedTeams.map(({ teamId, displayName, rscGranted, installedAtMs }) => ({
      teamId,
      displayName,
      rscGranted,
      installedAtMs: Number(installedAtMs),
    })),
    approvalRequestFiledAtMs: timeOf(reply.approvalRequestFiledAtMs),
    rejectionNote: reply.rejectionNote ?? null,
    packageDownloadUrl: pageOnDashboard(reply.packageDownloadUrl, dashboard),
    failureReason: reply.failureReason ?? null,
    ownerTenants: reply.tenants.map(ownerTenantOf),
    consentResult:
      reply.consentResult === Consent.UNSPECIFIED ? null : (CONSENTS.get(reply.consentResult) ?? 'other'),
    connectedAccount: account
      ? {
          tenantId: account.tenantId,
          username: account.username || null,
          hasAdminConsent: account.adminConsent,
        }
      : null,
    poll:
      reply.terminal === undefined
        ? null
        : { terminal: reply.terminal, pollAfterMs: reply.pollAfterMs ?? null },
    botStatus: reply.botStatus ? botStatusOf(reply.botStatus) : null,
    ...withoutAbsent({
      definitionUpdateNeeded: reply.definitionUpdateNeeded,
      definitionUpdateInReview: reply.definitionUpdateInReview,
      definitionUpdateProfileChanged: reply.definitionUpdateProfileChanged,
      teamEnablement: teamEnablement && enablementOf(teamEnablement, dashboard),
      teamsAdminCenterUrl: usableUrl(reply.teamsAdminCenterUrl),
      teamsHomeUrl: usableUrl(reply.teamsHomeUrl),
    }),
    teamReadiness: READINESS.get(reply.teamReadiness) ?? 'unknown',
  };
}

const ownerTenantOf = (tenant: OrvoBotTeamsTenant): TeamsOwnerTenant => ({
  tenantId: tenant.tenantId,
  displayName: tenant.tenantDisplayName || null,
  ownerConsent: tenant.ownerConsent !== false,
  managerAuthUpdatedAtMs: Number(tenant.managerAuthUpdatedAtMs),
  ...withoutAbsent({ accountEmail: tenant.accountEmail || undefined }),
});

const botStatusOf = (status: OrvoBotTeamsBotStatus): TeamsBotStatus => ({
  connected: status.connected,
  reason: REASONS.get(status.reason) ?? null,
  adminConsentUrl: usableUrl(status.adminConsentUrl) ?? null,
  teamsAppUrl: usableUrl(status.teamsAppUrl) ?? null,
  suggestAddToTeam: status.suggestAddToTeam === true,
  readyToAdd: status.readyToAdd === true,
});

const installedOf = (state: TeamsInstallState): TeamsInstallResult => ({
  kind: 'installed',
  tenant: state.tenant,
  catalogAppId: state.catalogAppId,
  installedTeams: state.installedTeams,
  isReadyToAdd: state.botStatus?.readyToAdd === true,
  teamsAppUrl: state.botStatus?.teamsAppUrl ?? null,
  warning: state.failureReason,
});
