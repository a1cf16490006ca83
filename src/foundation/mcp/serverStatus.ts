/** The status of a row in the list of connectors. */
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

/** What the backend's or the box's listing says of one server, and what the pages are told when it changes. */
export interface McpListingStatus {
  status: 'connected' | 'needsAuth' | 'loading' | 'error';
  /** The message of a missing sign-in, or the technical detail of an error. */
  statusDetail?: string;
  statusReason?: string;
  /** Connected, but a sign-in that began elsewhere is still landing. */
  pendingSignIn?: boolean;
}

/** What a listing says, as a row shows it. The message is for a missing sign-in, the detail for an error. */
export function mcpDisplayStatusOf(
  status: McpListingStatus['status'],
  facts: { technicalDetail?: string; message?: string; reason?: string; pendingSignIn?: boolean } = {},
): McpServerStatus {
  const { technicalDetail, message, pendingSignIn } = facts;
  const reason = facts.reason ? { reason: facts.reason } : {};
  switch (status) {
    case 'connected':
      return pendingSignIn ? { status: 'needsAuth', statusDetail: { kind: 'sign_in_pending' } } : { status };
    case 'needsAuth':
      return {
        status,
        statusDetail: { kind: 'authentication_required', ...(message && { message }), ...reason },
      };
    case 'loading':
      return { status: 'initializing' };
    case 'error':
      return {
        status,
        statusDetail: { kind: 'failed_to_load', ...(technicalDetail && { technicalDetail }), ...reason },
      };
  }
}

/** The reverse, for an update. Null when it is nothing that a listing could say, so the pages aren't told. */
export function listingStatusOf({ status, statusDetail: detail }: McpServerStatus): McpListingStatus | null {
  switch (status) {
    case 'connected':
      return { status };
    case 'needsAuth':
      if (detail?.kind === 'sign_in_pending') return { status: 'connected', pendingSignIn: true };
      return detail?.kind === 'authentication_required'
        ? listed(status, detail.message, detail.reason)
        : { status };
    case 'error':
      return detail?.kind === 'failed_to_load'
        ? listed(status, detail.technicalDetail, detail.reason)
        : { status };
    default:
      return null;
  }
}

const listed = (
  status: McpListingStatus['status'],
  statusDetail: string | undefined,
  statusReason: string | undefined,
): McpListingStatus => ({
  status,
  ...(statusDetail && { statusDetail }),
  ...(statusReason && { statusReason }),
});
