import type { RosterSlackStatus } from '../../../contracts/host/serverRoster.ts';
import type { TeamsTeamReadiness } from '../../../contracts/host/teamsApp.ts';
import type { SlackConnectStep } from '../../client/slack-app/step.ts';
import type { TeamsAppSession } from '../../client/teams-app/session.ts';
import type { TeamsConnectStep, TeamsStepOf } from '../../client/teams-app/step.ts';

/** How a Bot's app stands, in the few words that a row has for it. */
export type AppRowState =
  | RosterSlackStatus
  | 'loading'
  | 'unavailable'
  | 'not_published'
  | 'not_enabled'
  | 'connecting'
  | 'installing'
  | 'ready_to_add'
  | 'updating'
  | 'removing'
  | 'held'
  | 'failed'
  | 'trouble';

/** What keeps a team from connecting Microsoft Teams. */
export type TeamsConnectBlock = Extract<
  TeamsTeamReadiness,
  'awaiting_admin' | 'reconnect_required' | 'unknown'
>;

export function teamsConnectBlockOf({
  teamEnablement,
  teamReadiness = 'unknown',
}: Pick<TeamsAppSession, 'teamEnablement' | 'teamReadiness'>): TeamsConnectBlock | null {
  if (teamReadiness === 'awaiting_admin' || teamReadiness === 'reconnect_required') return teamReadiness;
  // An older backend says nothing of a team that may well connect.
  return teamEnablement ? 'unknown' : null;
}

const BLOCKED: Record<TeamsConnectBlock, AppRowState> = {
  awaiting_admin: 'not_enabled',
  reconnect_required: 'reconnect',
  unknown: 'not_enabled',
};

const NOT_ANSWERING: Record<TeamsStepOf<'teams_not_connected'>['reason'], AppRowState> = {
  setting_up: 'installing',
  admin_consent: 'pending',
  team_owner: 'pending',
  admin_policy: 'held',
  rejected: 'declined',
};

export function teamsRowStateOf(
  step: TeamsConnectStep,
  canConnect = true,
  block: TeamsConnectBlock | null = null,
): AppRowState {
  switch (step.kind) {
    case 'idle':
    case 'loading':
      return 'loading';
    case 'not_connected':
      if (!canConnect) return 'unavailable';
      return block ? BLOCKED[block] : 'none';
    case 'unavailable':
      return step.reason === 'not_published' ? 'not_published' : 'unavailable';
    case 'ask_admin_role':
      return block ? BLOCKED[block] : 'connecting';
    case 'connecting':
    case 'choose_tenant':
    case 'review_account':
      return 'connecting';
    case 'installing':
    case 'updating':
      return step.kind;
    case 'failed':
      // Only the first two leave the Bot out of Teams.
      return step.operation === 'install' || step.operation === 'connect' ? 'failed' : 'trouble';
    case 'pending_admin_approval':
      return 'pending';
    case 'teams_not_connected':
      return NOT_ANSWERING[step.reason];
    case 'installed':
      if (step.needsDefinitionUpdate || step.isUpdateWaitingOnAdmin) return 'needs_update';
      return step.isReadyToAdd ? 'ready_to_add' : 'connected';
    case 'update_pending':
      return 'needs_update';
    case 'removing':
    case 'disconnecting':
      return 'removing';
    case 'removed_in_teams':
      return 'removed';
  }
}

/** What a step of the dialog says about the app. Null: what the roster says stands. */
export function slackRowStateOf(step: SlackConnectStep): AppRowState | null {
  switch (step.kind) {
    case 'installing':
    case 'checking':
      return 'connecting';
    case 'updating':
      return 'updating';
    case 'disconnecting':
      return 'removing';
    case 'pending_admin_approval':
      if (step.redirecting) return 'connecting';
      return step.approvalRequestFiled ? 'pending' : 'request_unsent';
    case 'pending_reinstall_approval':
      return step.approvalRequestFiled ? 'pending' : 'request_unsent';
    case 'not_connected':
    case 'ready':
    case 'choose_workspace':
      return step.latestDenial ? 'declined' : null;
    case 'connected':
      return step.needsManifestUpdate ? 'needs_update' : 'connected';
    case 'removed_in_slack':
      return 'removed';
    case 'recreate_required':
      return 'failed';
    case 'connection_lost':
    case 'workspace_mismatch':
      return 'reconnect';
    default:
      return null;
  }
}

/** The same for an install that is under way, or has failed. */
export function slackInstallRowStateOf(step: SlackConnectStep): AppRowState | null {
  const isInstall = 'intent' in step && step.intent.kind === 'install';
  switch (step.kind) {
    case 'awaiting_workspace':
      return isInstall ? 'connecting' : null;
    case 'reconnect_required':
      return isInstall ? 'reconnect' : null;
    case 'mivren_approval_required':
      return isInstall ? 'failed' : null;
    case 'connect_failed':
      return isInstall && step.failure !== 'cancelled' ? 'failed' : null;
    case 'blocked':
    case 'failed':
      return step.retry.kind === 'install_app' || step.retry.kind === 'move_app' ? 'failed' : null;
    default:
      return null;
  }
}

export const isBusyRowState = (state: AppRowState): boolean =>
  ['loading', 'connecting', 'installing', 'updating', 'removing'].includes(state);

export const rowStateNeedsAttention = (state: AppRowState): boolean =>
  ['pending', 'request_unsent', 'needs_update', 'reconnect', 'held', 'removed', 'failed'].includes(state);
