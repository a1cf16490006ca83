const reasonsByCode = {
  manager_app_not_installed: 'workspace_not_managed',
  team_locked: 'workspace_locked',
  collaborator_required: 'collaborator_required',
  no_permission: 'collaborator_required',
  creator_account_required: 'creator_account_required',
  app_not_owned_by_manager_app: 'foreign_manager',
  insufficient_scopes: 'insufficient_scopes',
  missing_scope: 'insufficient_scopes',
  service_limits_exceeded: 'app_limit_reached',
  installation_denied: 'install_denied',
  app_approval_request_denied: 'approval_denied',
  invalid_app_id: 'app_missing',
  app_not_found: 'app_missing',
  manager_app_not_eligible: 'install_unsupported',
  app_not_supported: 'install_unsupported',
  scopes_exceed_app_config: 'install_unsupported',
  invalid_auth: 'network_blocked',
} as const;

/** Why Slack refuses. */
export type SlackErrorReason = (typeof reasonsByCode)[keyof typeof reasonsByCode] | 'unknown';

/** Why a step can't go on: Slack's own reasons, and those of the backend. */
export type SlackBlockReason =
  SlackErrorReason | 'install_conflict' | 'rate_limited' | 'workspace_not_allowed';

export const slackErrorReasonOf = (code: string): SlackErrorReason =>
  Object.hasOwn(reasonsByCode, code) ? reasonsByCode[code as keyof typeof reasonsByCode] : 'unknown';

/** Slack names its errors by one word, which may be part of a sentence. */
export const slackErrorCodeOf = (error: string): string | null =>
  /\b[a-z]+(?:_[a-z]+)+\b/.exec(error)?.[0] ?? null;
