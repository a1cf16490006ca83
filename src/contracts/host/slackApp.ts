/** A workspace in which the user may install apps. */
export interface SlackWorkspace {
  slackTeamId: string;
  slackTeamName?: string;
  /** When the user last authorised it. */
  managerAuthUpdatedAtMs: number;
}

export type SlackConnectFailure = 'cancelled' | 'org_install' | 'wrong_mivren_account' | 'incomplete';

export interface SlackApprovalDenied {
  slackTeamId: string;
  workspaceName: string | null;
  deniedAtMs: number;
}

export interface SlackInstallState {
  status: 'not_connected' | 'app_created' | 'connected' | 'unsupported_harness';
  /** The workspace that the app belongs to. */
  slackTeamId: string | null;
  workspaceName: string | null;
  workspaces: SlackWorkspace[];
  needsManifestUpdate: boolean;
  pendingReinstallApproval: boolean;
  removedInSlack: boolean;
  appUnreachable: boolean;
  oauthAuthorizeUrl: string | null;
  approvalRequestFiled: boolean;
  approvalRequestFiledAtMs: number | null;
  /** The workspace first needs an approval on Mivren's side. */
  mivrenApprovalRequired: { slackTeamId: string } | null;
  /** How the last connection through the browser failed. */
  connectFailure: { kind: SlackConnectFailure; slackTeamId: string | null } | null;
  approvalDenied: SlackApprovalDenied | null;
  /** Slack's rate limit held the install back. `retrying`: the backend tries again by itself. */
  installDeferred: { retryAfterSeconds: number | null; retrying: boolean } | null;
}

export type SlackConnectStart =
  { kind: 'started'; url: string } | { kind: 'unsupported_harness' } | { kind: 'not_published' };

interface PendingApproval {
  kind: 'pending_admin_approval';
  slackTeamId: string;
  oauthAuthorizeUrl: string | null;
  approvalRequestFiled: boolean;
}

/** The app that a move has left behind. `forgotten`: it may still be there, out of the backend's reach. */
export interface PreviousSlackApp {
  workspaceName: string | null;
  forgotten: boolean;
}

export type SlackInstallResult =
  | { kind: 'installed'; workspaceName: string | null; previousApp?: PreviousSlackApp }
  | (PendingApproval & { approvalRequestFiledAtMs: number | null })
  | { kind: 'not_connected'; slackTeamId: string | null }
  | { kind: 'workspace_required'; workspaces: SlackWorkspace[] }
  | { kind: 'manager_reauth_required' | 'insufficient_scopes'; slackTeamId: string }
  | { kind: 'ratelimited'; retryAfterSeconds: number | null; retrying: boolean }
  | { kind: 'slack_rejected'; slackError: string; appRemoved: boolean }
  | { kind: 'install_conflict' | 'unsupported_harness' | 'not_published' | 'workspace_not_allowed' };

export type SlackReinstallResult =
  | { kind: 'updated' | 'up_to_date'; workspaceName: string | null }
  | PendingApproval
  | { kind: 'not_connected'; slackTeamId: string | null }
  | { kind: 'manager_reauth_required' | 'insufficient_scopes'; slackTeamId: string }
  | { kind: 'ratelimited'; retryAfterSeconds: number | null }
  | { kind: 'slack_rejected'; slackError: string }
  | { kind: 'recreate_required' | 'unsupported_harness' | 'throttled' };

export type SlackUninstallResult =
  | { kind: 'removed'; forgotten: { workspaceName: string | null } | null }
  | { kind: 'not_connected' | 'manager_reauth_required'; slackTeamId: string }
  | { kind: 'ratelimited'; retryAfterSeconds: number | null }
  | { kind: 'slack_rejected'; slackError: string }
  | { kind: 'unsupported_harness' };
