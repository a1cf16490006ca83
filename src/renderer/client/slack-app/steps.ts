import type {
  SlackInstallResult,
  SlackInstallState,
  SlackReinstallResult,
  SlackUninstallResult,
  SlackWorkspace,
} from '../../../contracts/host/slackApp.ts';
import { type SlackBlockReason, slackErrorCodeOf, slackErrorReasonOf } from './errorReasons.ts';
import type { BlockedStep, SlackConnectStep, SlackRetry } from './step.ts';

type Step = SlackConnectStep;

const blocked = (
  reason: SlackBlockReason,
  retry: SlackRetry,
  facts: Partial<Omit<BlockedStep, 'kind' | 'reason' | 'retry'>> = {},
): BlockedStep => ({
  kind: 'blocked',
  reason,
  slackError: null,
  slackErrorCode: null,
  retryAfterSeconds: null,
  appRemoved: false,
  retry,
  ...facts,
});

const rateLimited = (
  { retryAfterSeconds, retrying }: { retryAfterSeconds: number | null; retrying?: boolean },
  retry: SlackRetry,
) => blocked('rate_limited', retry, { retryAfterSeconds, ...(retrying && { isRetrying: true }) });

function rejected(
  { slackError, appRemoved = false }: { slackError: string; appRemoved?: boolean },
  retry: SlackRetry,
): Step {
  const slackErrorCode = slackErrorCodeOf(slackError);
  const reason = slackErrorCode === null ? 'unknown' : slackErrorReasonOf(slackErrorCode);
  return blocked(reason, retry, { slackError: slackError || null, slackErrorCode, appRemoved });
}

export function slackStepOfInstallState(state: SlackInstallState): Step {
  const { status, slackTeamId, workspaceName, workspaces, installDeferred, approvalRequestFiled } = state;
  if (state.appUnreachable && slackTeamId !== null && !state.removedInSlack)
    return { kind: 'connection_lost' };
  if (installDeferred) return rateLimited(installDeferred, { kind: 'install_app', slackTeamId });
  switch (status) {
    case 'unsupported_harness':
      return { kind: 'unavailable' };
    case 'connected':
      if (state.removedInSlack) return { kind: 'removed_in_slack', workspaceName };
      if (state.pendingReinstallApproval && slackTeamId !== null)
        return {
          kind: 'pending_reinstall_approval',
          slackTeamId,
          authorizeUrl: state.oauthAuthorizeUrl,
          approvalRequestFiled,
        };
      return {
        kind: 'connected',
        workspaceName,
        ...(state.needsManifestUpdate && { needsManifestUpdate: true }),
      };
    case 'app_created':
      // This is the state after an admin's refusal.
      if (slackTeamId === null) return { kind: 'not_connected', timedOut: false, ...denialIn(state) };
      return {
        kind: 'pending_admin_approval',
        slackTeamId,
        authorizeUrl: state.oauthAuthorizeUrl,
        approvalRequestFiled,
        approvalRequestFiledAtMs: state.approvalRequestFiledAtMs,
        workspaces,
      };
    case 'not_connected':
      return stepWithoutApp(state);
  }
}

const denialIn = ({ approvalDenied }: SlackInstallState) =>
  approvalDenied && { latestDenial: approvalDenied };

function stepWithoutApp(state: SlackInstallState): Step {
  const { workspaces } = state;
  const denial = denialIn(state);
  const [workspace, ...others] = workspaces;
  if (!workspace) return { kind: 'not_connected', timedOut: false, ...denial };
  if (others.length === 0) return { kind: 'ready', workspace, ...denial };
  return { kind: 'choose_workspace', workspaces, ...denial };
}

interface InstallAsked {
  slackTeamId: string | null;
  /** As they were last read. */
  workspaces: readonly SlackWorkspace[];
  retry?: SlackRetry;
}

export function slackStepOfInstallResult(
  result: SlackInstallResult,
  { slackTeamId, workspaces, retry = { kind: 'install_app', slackTeamId } }: InstallAsked,
): Step {
  const intent =
    retry.kind === 'move_app' ? ({ kind: 'move' } as const) : ({ kind: 'install', slackTeamId } as const);
  switch (result.kind) {
    case 'installed':
      return { kind: 'connected', workspaceName: result.workspaceName };
    case 'pending_admin_approval':
      return {
        kind: result.kind,
        slackTeamId: result.slackTeamId,
        authorizeUrl: result.oauthAuthorizeUrl,
        approvalRequestFiled: result.approvalRequestFiled,
        approvalRequestFiledAtMs: result.approvalRequestFiledAtMs,
        workspaces,
      };
    case 'not_connected':
      return result.slackTeamId === null
        ? { kind: 'not_connected', timedOut: false }
        : { kind: 'reconnect_required', slackTeamId: result.slackTeamId, reason: result.kind, intent };
    case 'workspace_required':
      return { kind: 'choose_workspace', workspaces: result.workspaces };
    case 'manager_reauth_required':
    case 'insufficient_scopes':
      return { kind: 'reconnect_required', slackTeamId: result.slackTeamId, reason: result.kind, intent };
    case 'install_conflict':
    case 'workspace_not_allowed':
      return blocked(result.kind, retry);
    case 'ratelimited':
      return rateLimited(result, retry);
    case 'slack_rejected':
      return rejected(result, retry);
    case 'unsupported_harness':
      return { kind: 'unavailable' };
    case 'not_published':
      return { kind: 'unavailable', reason: result.kind };
  }
}

/** Null: the install state tells the rest. */
export function slackStepOfReinstallResult(result: SlackReinstallResult): Step | null {
  const retry = { kind: 'reinstall_app' } as const;
  switch (result.kind) {
    case 'updated':
    case 'up_to_date':
    case 'throttled':
      return null;
    case 'recreate_required':
      return { kind: result.kind };
    case 'pending_admin_approval':
      return {
        kind: 'pending_reinstall_approval',
        slackTeamId: result.slackTeamId,
        authorizeUrl: result.oauthAuthorizeUrl,
        approvalRequestFiled: result.approvalRequestFiled,
      };
    case 'not_connected':
    case 'manager_reauth_required':
    case 'insufficient_scopes':
      return {
        kind: 'reconnect_required',
        slackTeamId: result.slackTeamId,
        reason: result.kind,
        intent: { kind: 'reinstall' },
      };
    case 'unsupported_harness':
      return { kind: 'unavailable' };
    case 'ratelimited':
      return rateLimited(result, retry);
    case 'slack_rejected':
      return rejected(result, retry);
  }
}

/** Null: the install state tells the rest. */
export function slackStepOfUninstallResult(
  result: SlackUninstallResult,
  retry: SlackRetry = { kind: 'uninstall_app' },
): Step | null {
  switch (result.kind) {
    case 'removed':
      return null;
    case 'unsupported_harness':
      return { kind: 'unavailable' };
    case 'not_connected':
    case 'manager_reauth_required':
      return {
        kind: 'reconnect_required',
        slackTeamId: result.slackTeamId,
        reason: result.kind,
        intent: { kind: 'uninstall' },
      };
    case 'ratelimited':
      return rateLimited(result, retry);
    case 'slack_rejected':
      return rejected(result, retry);
  }
}

/** A workspace that has been authorised since the baseline was taken. */
export const arrivedWorkspace = (
  baseline: readonly SlackWorkspace[],
  now: readonly SlackWorkspace[],
): SlackWorkspace | undefined =>
  now.find(({ slackTeamId, managerAuthUpdatedAtMs }) => {
    const before = baseline.find((workspace) => workspace.slackTeamId === slackTeamId);
    return !before || managerAuthUpdatedAtMs > before.managerAuthUpdatedAtMs;
  });
