import type {
  SlackApprovalDenied,
  SlackConnectFailure,
  SlackWorkspace,
} from '../../../contracts/host/slackApp.ts';
import type { SlackBlockReason } from './errorReasons.ts';

/** What the user is sent to the browser for. `slackTeamId` is the workspace aimed at, where that is known. */
export type SlackConnectIntent =
  { kind: 'install'; slackTeamId: string | null } | { kind: 'reinstall' | 'uninstall' | 'move' | 'recover' };

/** What to do again after a step has gone wrong. */
export type SlackRetry =
  | { kind: 'install_app'; slackTeamId: string | null }
  | { kind: 'move_app'; slackTeamId: string }
  | { kind: 'uninstall_app'; isForgetting?: true }
  | { kind: 'reinstall_app' | 'load_state' };

interface Denied {
  latestDenial?: SlackApprovalDenied;
}

export interface PendingAdminApproval {
  kind: 'pending_admin_approval';
  slackTeamId: string;
  authorizeUrl: string | null;
  approvalRequestFiled: boolean;
  approvalRequestFiledAtMs: number | null;
  workspaces: readonly SlackWorkspace[];
  /** The user is being sent on to Slack, to ask the admin there. */
  redirecting?: true;
}

export interface BlockedStep {
  kind: 'blocked';
  reason: SlackBlockReason;
  slackError: string | null;
  slackErrorCode: string | null;
  retryAfterSeconds: number | null;
  appRemoved: boolean;
  retry: SlackRetry;
  /** The backend tries again by itself. */
  isRetrying?: true;
}

/** Where a Bot's Slack app stands: one thing at a time, with what can be done about it. */
export type SlackConnectStep =
  | { kind: 'loading' | 'updating' | 'disconnecting' | 'connection_lost' | 'recreate_required' }
  | { kind: 'unavailable'; reason?: 'not_published' }
  | ({ kind: 'not_connected'; timedOut: boolean } & Denied)
  | ({ kind: 'ready'; workspace: SlackWorkspace } & Denied)
  | ({ kind: 'choose_workspace'; workspaces: readonly SlackWorkspace[] } & Denied)
  | {
      kind: 'awaiting_workspace';
      consentUrl: string;
      reconnectTeamId: string | null;
      intent: SlackConnectIntent;
    }
  | { kind: 'installing'; redirecting?: true }
  | { kind: 'checking'; afterRedirect?: true }
  | PendingAdminApproval
  | {
      kind: 'pending_reinstall_approval';
      slackTeamId: string;
      authorizeUrl: string | null;
      approvalRequestFiled: boolean;
    }
  | { kind: 'connected'; workspaceName: string | null; needsManifestUpdate?: true }
  | { kind: 'removed_in_slack'; workspaceName: string | null }
  | {
      kind: 'workspace_mismatch';
      arrived: SlackWorkspace;
      slackTeamId: string;
      workspaceName: string | null;
    }
  | {
      kind: 'reconnect_required';
      slackTeamId: string | null;
      reason: 'not_connected' | 'manager_reauth_required' | 'insufficient_scopes';
      intent: SlackConnectIntent;
    }
  | {
      kind: 'mivren_approval_required';
      slackTeamId: string;
      reconnectTeamId: string | null;
      intent: SlackConnectIntent;
    }
  | {
      kind: 'connect_failed';
      failure: SlackConnectFailure;
      reconnectTeamId: string | null;
      intent: SlackConnectIntent;
    }
  | BlockedStep
  | { kind: 'failed'; retry: SlackRetry };

export type SlackStepOf<Kind extends SlackConnectStep['kind']> = Extract<SlackConnectStep, { kind: Kind }>;
