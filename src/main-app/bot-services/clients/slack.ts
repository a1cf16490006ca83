import type {
  SlackConnectStart,
  SlackInstallResult,
  SlackInstallState,
  SlackReinstallResult,
  SlackUninstallResult,
  SlackWorkspace,
} from '../../../contracts/host/slackApp.ts';
import type { ArgsOf } from '../../../contracts/host/mainEdge.ts';
import { withoutAbsent } from '../../../foundation/withoutAbsent.ts';
import {
  OrvoBotSlackConnectFailureKind as Failure,
  OrvoBotSlackConnectOutcome as Connect,
  OrvoBotSlackInstallOutcome as Install,
  OrvoBotSlackInstallStatus as Status,
  OrvoBotSlackReinstallOutcome as Reinstall,
  OrvoBotSlackUninstallOutcome as Uninstall,
  type OrvoBotSlackWorkspace,
  SlackAppMethods,
} from '../../../proto/duzaziru/v1/slack_app_pb.js';
import { serviceOf } from '../../../proto/serviceOf.ts';
import { type BotClientDeps, botClient, namesOf, readEnum, requireField } from './botClient.ts';

/** A Bot's app in Slack. The backend does the work; this asks and reports. */
export interface OrvoBotSlackClient {
  getInstallState(agentId: string): Promise<SlackInstallState>;
  startConnect(agentId: string): Promise<SlackConnectStart>;
  install(request: ArgsOf<'installOrvoBotSlackApp'>): Promise<SlackInstallResult>;
  reinstall(agentId: string, automatic: boolean): Promise<SlackReinstallResult>;
  uninstall(request: ArgsOf<'uninstallOrvoBotSlackApp'>): Promise<SlackUninstallResult>;
}

const SlackService = serviceOf('duzaziru.v1.OrvoBotService', SlackAppMethods);

const STATUSES = namesOf(Status);
const FAILURES = namesOf(Failure);
const CONNECTS = namesOf(Connect);
const INSTALLS = namesOf(Install);
const REINSTALLS = namesOf(Reinstall);
const UNINSTALLS = namesOf(Uninstall);

export function createSlackClient(deps: BotClientDeps): OrvoBotSlackClient {
  const { service, callOptions } = botClient(SlackService, deps);
  return {
    async getInstallState(agentId) {
      const procedure = 'GetOrvoBotSlackInstallState';
      const reply = await service().getOrvoBotSlackInstallState({ agentId }, callOptions);
      const teamOf = (field: string, { slackTeamId }: { slackTeamId: string }) =>
        requireField(procedure, `Slack team for ${field}`, slackTeamId);
      const { connectFailure: failure, approvalDenied: denied, installDeferred: deferred } = reply;
      const { mivrenApprovalRequired: approval } = reply;
      return {
        status: readEnum({ procedure, field: 'status' }, reply.status, STATUSES),
        slackTeamId: reply.slackTeamId ?? null,
        workspaceName: reply.workspaceName ?? null,
        workspaces: reply.workspaces.map(workspaceOf),
        needsManifestUpdate: reply.needsManifestUpdate,
        pendingReinstallApproval: reply.pendingReinstallApproval,
        removedInSlack: reply.removedInSlack,
        appUnreachable: reply.appUnreachable,
        oauthAuthorizeUrl: reply.oauthAuthorizeUrl ?? null,
        approvalRequestFiled: reply.approvalRequestFiled === true,
        approvalRequestFiledAtMs: timeOf(reply.approvalRequestFiledAtMs),
        mivrenApprovalRequired: approval
          ? { slackTeamId: teamOf('mivren_approval_required', approval) }
          : null,
        connectFailure: failure
          ? { kind: FAILURES.get(failure.kind) ?? 'incomplete', slackTeamId: failure.slackTeamId ?? null }
          : null,
        approvalDenied: denied
          ? {
              slackTeamId: teamOf('approval_denied', denied),
              workspaceName: denied.workspaceName ?? null,
              deniedAtMs: Number(denied.deniedAtMs),
            }
          : null,
        installDeferred: deferred
          ? { retryAfterSeconds: deferred.retryAfterSeconds ?? null, retrying: deferred.retrying }
          : null,
      };
    },

    async startConnect(agentId) {
      const procedure = 'StartOrvoBotSlackConnect';
      const { outcome, url } = await service().startOrvoBotSlackConnect({ agentId }, callOptions);
      const kind = readEnum<SlackConnectStart['kind']>({ procedure, field: 'outcome' }, outcome, CONNECTS, {
        unspecified: 'started',
      });
      if (kind !== 'started') return { kind };
      return { kind, url: requireField(procedure, 'URL', url) };
    },

    async install({ agentId, slackTeamId, ...options }) {
      const procedure = 'InstallOrvoBotSlackApp';
      const reply = await service().installOrvoBotSlackApp(
        { agentId, ...(slackTeamId !== null && { slackTeamId }), ...withoutAbsent(options) },
        callOptions,
      );
      const kind = readEnum({ procedure, field: 'outcome' }, reply.outcome, INSTALLS);
      switch (kind) {
        case 'installed': {
          const { previousWorkspaceName, previousAppForgotten } = reply;
          const hasMoved = previousWorkspaceName !== undefined || previousAppForgotten !== undefined;
          return {
            kind,
            workspaceName: reply.workspaceName ?? null,
            ...(hasMoved && {
              previousApp: {
                workspaceName: previousWorkspaceName ?? null,
                forgotten: previousAppForgotten === true,
              },
            }),
          };
        }
        case 'pending_admin_approval':
          return {
            ...pendingApprovalOf(procedure, reply),
            approvalRequestFiledAtMs: timeOf(reply.approvalRequestFiledAtMs),
          };
        case 'not_connected':
          return { kind, slackTeamId: reply.slackTeamId ?? null };
        case 'workspace_required':
          return { kind, workspaces: reply.workspaces.map(workspaceOf) };
        case 'manager_reauth_required':
        case 'insufficient_scopes':
          return { kind, slackTeamId: outcomeTeam(procedure, kind, reply) };
        case 'ratelimited':
          return {
            kind,
            retryAfterSeconds: reply.retryAfterSeconds ?? null,
            retrying: reply.retrying === true,
          };
        case 'slack_rejected':
          return { kind, slackError: reply.slackError ?? '', appRemoved: reply.appRemoved === true };
        default:
          return { kind };
      }
    },

    async reinstall(agentId, automatic) {
      const procedure = 'ReinstallOrvoBotSlackApp';
      const reply = await service().reinstallOrvoBotSlackApp({ agentId, automatic }, callOptions);
      const kind = readEnum({ procedure, field: 'outcome' }, reply.outcome, REINSTALLS);
      switch (kind) {
        case 'updated':
        case 'up_to_date':
          return { kind, workspaceName: reply.workspaceName ?? null };
        case 'pending_admin_approval':
          return pendingApprovalOf(procedure, reply);
        case 'not_connected':
          return { kind, slackTeamId: reply.slackTeamId ?? null };
        case 'manager_reauth_required':
        case 'insufficient_scopes':
          return { kind, slackTeamId: outcomeTeam(procedure, kind, reply) };
        case 'ratelimited':
          return { kind, retryAfterSeconds: reply.retryAfterSeconds ?? null };
        case 'slack_rejected':
          return { kind, slackError: reply.slackError ?? '' };
        default:
          return { kind };
      }
    },

    async uninstall({ agentId, forgetIfUnreachable }) {
      const procedure = 'UninstallOrvoBotSlackApp';
      const reply = await service().uninstallOrvoBotSlackApp(
        { agentId, ...withoutAbsent({ forgetIfUnreachable }) },
        callOptions,
      );
      const kind = readEnum({ procedure, field: 'outcome' }, reply.outcome, UNINSTALLS);
      switch (kind) {
        case 'removed':
          return {
            kind,
            forgotten: reply.forgotten === true ? { workspaceName: reply.workspaceName ?? null } : null,
          };
        case 'not_connected':
        case 'manager_reauth_required':
          return { kind, slackTeamId: outcomeTeam(procedure, kind, reply) };
        case 'ratelimited':
          return { kind, retryAfterSeconds: reply.retryAfterSeconds ?? null };
        case 'slack_rejected':
          return { kind, slackError: reply.slackError ?? '' };
        default:
          return { kind };
      }
    },
  };
}

const workspaceOf = (workspace: OrvoBotSlackWorkspace): SlackWorkspace => ({
  slackTeamId: workspace.slackTeamId,
  ...withoutAbsent({ slackTeamName: workspace.slackTeamName }),
  managerAuthUpdatedAtMs: Number(workspace.managerAuthUpdatedAtMs),
});

const timeOf = (atMs: bigint | undefined) => (atMs === undefined ? null : Number(atMs));

/** Without the workspace, the outcome can't be acted on. */
const outcomeTeam = (
  procedure: string,
  kind: string,
  { slackTeamId }: { slackTeamId?: string | undefined },
) => requireField(procedure, `Slack team for ${kind.toUpperCase()}`, slackTeamId);

const pendingApprovalOf = (
  procedure: string,
  reply: {
    slackTeamId?: string | undefined;
    oauthAuthorizeUrl?: string | undefined;
    approvalRequestFiled?: boolean | undefined;
  },
) => {
  const kind = 'pending_admin_approval' as const;
  return {
    kind,
    slackTeamId: outcomeTeam(procedure, kind, reply),
    oauthAuthorizeUrl: reply.oauthAuthorizeUrl ?? null,
    approvalRequestFiled: reply.approvalRequestFiled === true,
  };
};
