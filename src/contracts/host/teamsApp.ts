/** An organization in Microsoft 365. */
export interface TeamsTenant {
  tenantId: string;
  displayName: string | null;
}

/** One that somebody has connected for the Bot. */
export interface TeamsOwnerTenant extends TeamsTenant {
  /** False where another manager has connected it: only they can disconnect it. */
  ownerConsent: boolean;
  /** When it was last authorised, by the backend's clock. */
  managerAuthUpdatedAtMs: number;
  accountEmail?: string;
}

/** A team that has the app. */
export interface TeamsInstalledTeam {
  teamId: string;
  displayName: string;
  /** The team has granted what the app asks for. */
  rscGranted: boolean;
  /** 0: waits for one of the team's owners to add it. */
  installedAtMs: number;
}

export interface TeamsConnectedAccount {
  tenantId: string;
  username: string | null;
  hasAdminConsent: boolean;
}

export type TeamsStatusReason =
  | 'setting_up'
  | 'admin_approval'
  | 'admin_consent'
  | 'team_owner'
  | 'admin_policy'
  | 'rejected'
  | 'removed'
  | 'not_set_up';

/** Whether the Bot answers in Teams. */
export interface TeamsBotStatus {
  connected: boolean;
  /** Why it doesn't. */
  reason: TeamsStatusReason | null;
  adminConsentUrl: string | null;
  teamsAppUrl: string | null;
  suggestAddToTeam: boolean;
  readyToAdd: boolean;
}

export type TeamsConsentResult = 'consent_required' | 'access_denied' | 'grant_conflict' | 'other';

/** An outside service is held back for the user's team until an admin has enabled it. */
export interface TeamsTeamEnablement {
  /** It had been enabled before. */
  reconnectRequired: boolean;
  /** Where an admin of the team enables it. Null when the user isn't one. */
  adminPageUrl: string | null;
}

export type TeamsTeamReadiness =
  'not_required' | 'ready' | 'awaiting_admin' | 'reconnect_required' | 'unknown';

/** The `failureReason` of an `unavailable` app that the backend has yet to learn about. */
export const TEAMS_SERVER_NOT_READY = 'server_not_ready';

export interface TeamsInstallState {
  status:
    | 'not_connected'
    | 'provisioning'
    | 'connected'
    | 'app_created'
    | 'pending_admin_approval'
    | 'installed'
    | 'update_pending'
    | 'removed_in_teams'
    | 'removed'
    | 'unsupported_harness'
    | 'not_published'
    | 'unavailable';
  tenant: TeamsTenant | null;
  /** The app's id in that tenant's catalog. */
  catalogAppId: string | null;
  managerIsAdmin: boolean;
  /** An admin has allowed the Bots of the whole team. */
  teamAdminGrant: { grantedBy: string; grantedAt: number; tenantId: string } | null;
  installedTeams: TeamsInstalledTeam[];
  approvalRequestFiledAtMs: number | null;
  rejectionNote: string | null;
  packageDownloadUrl: string | null;
  failureReason: string | null;
  ownerTenants: TeamsOwnerTenant[];
  /** Why the attempt to connect that `consentNonce` names has failed, if it did. */
  consentResult: TeamsConsentResult | null;
  connectedAccount: TeamsConnectedAccount | null;
  /** `terminal`: the state won't change by itself. */
  poll: { terminal: boolean; pollAfterMs: number | null } | null;
  botStatus: TeamsBotStatus | null;
  definitionUpdateNeeded?: boolean;
  definitionUpdateInReview?: boolean;
  definitionUpdateProfileChanged?: boolean;
  teamEnablement?: TeamsTeamEnablement;
  teamReadiness: TeamsTeamReadiness;
  teamsAdminCenterUrl?: string;
  teamsHomeUrl?: string;
}

export interface TeamsConnectStart {
  consentUrl: string;
  /** Names this attempt to connect. */
  nonce: string;
  /** Where an admin can allow it for everybody. */
  adminConsentUrl: string | null;
}

export type TeamsInstallResult =
  | {
      kind: 'installed';
      tenant: TeamsTenant | null;
      catalogAppId: string | null;
      installedTeams: TeamsInstalledTeam[];
      isReadyToAdd: boolean;
      teamsAppUrl: string | null;
      warning: string | null;
    }
  | { kind: 'tenant_required'; tenants: TeamsOwnerTenant[] }
  | { kind: 'rejected'; note: string }
  | { kind: 'failed'; reason: string }
  | {
      kind:
        | 'provisioning'
        | 'pending_admin_approval'
        | 'not_connected'
        | 'unsupported_harness'
        | 'not_published'
        | 'unavailable'
        | 'removed';
    };

export type TeamsReinstallResult =
  | { kind: 'failed'; reason: string }
  | {
      kind:
        | 'updated'
        | 'up_to_date'
        | 'update_in_review'
        | 'pending_admin_approval'
        | 'not_connected'
        | 'unsupported_harness';
    };

export type TeamsUninstallResult =
  | { kind: 'removed'; catalogRemovalPendingAdmin: boolean }
  | { kind: 'failed'; reason: string }
  | { kind: 'not_connected' | 'unsupported_harness' };

/** The user's own identities in Teams. */
export interface TeamsAccountLinkStatus {
  links: { tenantId: string; aadObjectId: string; linkedAtMs: number; teamsUserId: string | null }[];
  teamEnablement: TeamsTeamEnablement | null;
}

export type TeamsAccountLinkStart = { authorizationUrl: string } | { refused: string };
