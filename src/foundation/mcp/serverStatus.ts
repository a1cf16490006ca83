/** How a row of the connectors stands. */
export type McpServerStatus =
  | { status: 'connected' | 'initializing'; statusDetail?: undefined }
  | { status: 'disconnected'; statusDetail?: McpStatusDetail }
  | {
      status: 'needsAuth' | 'error' | 'needsGrant' | 'disabledByTeamAdminPolicy';
      statusDetail?: McpStatusDetail;
    };

export type McpStatusDetail =
  /** Listed as connected, while a sign-in that began elsewhere is still landing. */
  | { kind: 'sign_in_pending' }
  | { kind: 'authentication_required'; message?: string; reason?: string }
  | { kind: 'failed_to_load'; technicalDetail?: string; reason?: string }
  | { kind: 'disabled_by_team_admin'; reason?: string }
  | { kind: 'grant_required' }
  | { kind: 'runs_on_bot_computer' | 'bot_computer_unreachable' }
  | { kind: 'not_reported_by_backend' | 'not_reported_by_bot_computer' };

/** What a listing of backend or box says of one server, and what the pages are told when it changes. */
export interface McpListingStatus {
  status: 'connected' | 'needsAuth' | 'loading' | 'error';
  /** The message of a missing sign-in, or the technical detail of an error. */
  statusDetail?: string;
  statusReason?: string;
  /** Connected, but a sign-in that began elsewhere is still landing. */
  pendingSignIn?: boolean;
}
