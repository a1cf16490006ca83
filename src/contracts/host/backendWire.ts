// What the app and the backend agree on beside the schema.

/** A page of the website; `challenge`, `uuid` and the rest come as its query. */
export const loginPagePath = '/loginDeepControl';

/** Plain JSON over HTTP, under the backend's address. */
export const authPaths = {
  /** POST `LoginPoll`. 404 until the user has approved, then `SessionTokens`. */
  poll: '/auth/poll',
  /** POST `TokenRefresh`, answered by new `SessionTokens`. 401 refuses the refresh token for good. */
  refresh: '/auth/refresh',
  /** POST with the bearer of the session that ends. */
  logout: '/auth/logout',
  /** GET, on a backend for development only: `SessionTokens` without a browser, for anybody who knows `devKey`. */
  devSession: '/auth/mivren_dev_session_token',
} as const;

/** POST `{ exposures }`: which of the backend's decisions users have come upon. */
export const exposuresPath = '/experiments/exposures';

export interface LoginPoll {
  uuid: string;
  /** Sent in the body, so that no log of addresses has it. */
  verifier: string;
}

export interface TokenRefresh {
  refreshToken: string;
}

export interface SessionTokens {
  /** A signed JSON Web Token with `sub`, `email`, `iat` and `exp`. */
  accessToken: string;
  refreshToken: string;
  selectedTeamId?: number;
}

/** What a poll answers where the partner signs people in: a session with the partner, not with the backend. */
export interface QuavIdentityResult {
  /** A JSON Web Token that the partner has signed with ES256. */
  quavAccessToken: string;
  quavRefreshToken: string;
  /** Expiry of the token, in seconds. */
  quavAccessTokenExpiresAt: number;
  quavIssuer: string;
}

/** Under the issuer's address: POST of an OAuth refresh, as a form. */
export const identityTokenPath = '/oauth/token';

/** `error` of a 403 when the managed sign-in policy shuts the account out. */
export const signInPolicyViolation = 'sign_in_policy_violation';

export const backendHeaders = {
  clientSource: 'x-mivren-client-source',
  clientVersion: 'x-mivren-client-version',
  clientOs: 'x-mivren-client-os',
  /** Sent by builds whose boxes are kept apart from everybody else's. */
  boxNamespace: 'x-mivren-box-namespace',
  /** The client as which the app asks for tokens. */
  authClientId: 'x-mivren-auth-client-id',
  teamId: 'x-mivren-team-id',
  /** SHA-256 of the machine id, hexadecimal. */
  checksum: 'x-mivren-checksum',
  ghostMode: 'x-ghost-mode',
  requestId: 'x-request-id',
  signInPolicy: 'x-mivren-sign-in-policy',
  parkMode: 'x-tamb-park-mode',
  timeZone: 'x-mivren-time-zone',
  devKey: 'x-tamb-dev-key',
  /** In a refusal: a `FailureHint`; `retryAfter` says for how many seconds it holds. */
  failureHint: 'x-mivren-failure-hint',
  retryAfter: 'retry-after',
  /** Header of the refusal to share a Bot. Its value is a `SharingHint`. */
  sharingHint: 'x-tamb-sharing-hint',
  /** In the refusal of a voice call's credential: `not_configured` or `rejected`. */
  voiceMintFault: 'x-tamb-voice-mint-fault',
} as const;

export const failureHints = [
  'CLOUD_AGENT_STORAGE_DISABLED',
  'TAMB_BOX_BLOCKED',
  'TAMB_CLIENT_UPDATE_REQUIRED',
] as const;
export type FailureHint = (typeof failureHints)[number];

export type SharingHint =
  | 'sharing-disabled'
  | 'stale-token'
  | 'unsettled'
  | 'invalid-email'
  | 'already-has-access'
  | 'team-account'
  | 'cap-reached';

/** The JSON text in `BootstrapStatsigResponse.config`. The same text comes back while nothing changed. */
export interface BootstrapDocument {
  /** Without `userID`, the caller was anonymous. */
  user: { userID?: string };
  gates: Record<string, boolean>;
  configs: Record<string, unknown>;
  experiments: Record<string, { groupName: string; value: Record<string, unknown> }>;
}

/** How a turn ended: `outcome` of a settlement, from backend and box alike. */
const turnOutcomes = ['completed', 'interrupted', 'failed'] as const;
export type TurnOutcome = (typeof turnOutcomes)[number];
