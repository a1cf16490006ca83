import type {
  TeamsConnectedAccount,
  TeamsConsentResult,
  TeamsInstalledTeam,
  TeamsOwnerTenant,
  TeamsStatusReason,
  TeamsTenant,
} from '../../../contracts/host/teamsApp.ts';

export type TeamsOperation = 'load' | 'connect' | 'install' | 'reinstall' | 'uninstall' | 'disconnect';

export type TeamsFailureCode = `orvo-bot-teams/${
  | 'authorization-declined'
  | 'authorization-incomplete'
  | 'admin-approval-required'
  | 'grant-conflict'
  | 'rejected'
  | 'submit-blocked'
  | `${TeamsOperation}-failed`}`;

/** With what an admin needs to allow it after all. */
export interface TeamsConsentRefusal {
  result: Exclude<TeamsConsentResult, 'other'>;
  /** The user had said that they are an admin. */
  adminScopes: boolean;
  adminConsentUrl: string | null;
}

export interface TeamsFailedStep {
  kind: 'failed';
  code: TeamsFailureCode;
  operation: TeamsOperation;
  /** The words of whoever refused. */
  note?: string;
  refusal?: TeamsConsentRefusal;
}

interface Place {
  tenant: TeamsTenant | null;
}

interface AppPlace extends Place {
  catalogAppId: string | null;
  installedTeams: readonly TeamsInstalledTeam[];
  teamsAppUrl?: string;
  teamsHomeUrl?: string;
  /** The app works, but something about it doesn't. */
  warning?: string;
}

export interface TeamsInstalledStep extends AppPlace {
  kind: 'installed';
  needsDefinitionUpdate?: true;
  isUpdateWaitingOnAdmin?: true;
  /** The update brings a new name or picture. */
  isNewAppVersion?: true;
  suggestsAddToTeam?: true;
  isReadyToAdd?: true;
}

export interface TeamsUpdatePendingStep extends AppPlace {
  kind: 'update_pending';
}

/** The step that a Bot's Microsoft Teams app is at, with what can be done there. */
export type TeamsConnectStep =
  | {
      kind:
        | 'idle'
        | 'loading'
        | 'not_connected'
        | 'ask_admin_role'
        | 'installing'
        | 'updating'
        | 'removing'
        | 'disconnecting';
    }
  | {
      kind: 'unavailable';
      reason: 'unsupported_harness' | 'not_published' | 'provisioner_unavailable' | 'server_not_ready';
    }
  /** `consentUrl`: the page that is open in the browser. */
  | { kind: 'connecting'; consentUrl: string | null }
  | { kind: 'choose_tenant'; tenants: readonly TeamsOwnerTenant[] }
  | ({ kind: 'review_account'; account: TeamsConnectedAccount } & Place)
  | ({
      kind: 'pending_admin_approval';
      filedAtMs: number | null;
      adminCenterUrl: string | null;
      isChecking?: true;
    } & Place)
  | ({
      kind: 'teams_not_connected';
      reason: Exclude<TeamsStatusReason, 'admin_approval' | 'removed' | 'not_set_up'>;
      adminConsentUrl: string | null;
      teams: readonly TeamsInstalledTeam[];
      catalogAppId?: string;
      teamsAppUrl?: string;
      teamsHomeUrl?: string;
    } & Place)
  | TeamsInstalledStep
  | TeamsUpdatePendingStep
  | ({ kind: 'removed_in_teams' } & Place)
  | TeamsFailedStep;

export type TeamsStepOf<Kind extends TeamsConnectStep['kind']> = Extract<TeamsConnectStep, { kind: Kind }>;
