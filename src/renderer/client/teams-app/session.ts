import type { TeamsInstallState, TeamsTenant } from '../../../contracts/host/teamsApp.ts';
import { withoutAbsent } from '../../../foundation/withoutAbsent.ts';
import type { TeamsConnectStep } from './step.ts';
import { teamsStepShowsTenant } from './steps.ts';

/** A team whose owner has yet to add the Bot. */
export interface PendingOwnerInstall {
  teamId: string;
  displayName: string;
  /** Opens the app in Teams. */
  deepLink: string | null;
}

export interface DisconnectableTenant extends TeamsTenant {
  accountEmail?: string;
}

/** What is left to do by hand after a change. */
export interface TeamsNotices {
  /** The account is disconnected, but these Bots are still there. */
  disconnectNotice?: { tenant: TeamsTenant; stillInstalledAgentIds: readonly string[] };
  /** The Bot is gone, but an admin has to take its app out of the catalog. */
  removalNotice?: { tenant: TeamsTenant | null; catalogAppId: string | null; teamsAdminCenterUrl?: string };
}

/** All that is known of one Bot's Microsoft Teams app. */
export interface TeamsAppSession
  extends TeamsNotices,
    Partial<Pick<TeamsInstallState, 'teamEnablement' | 'teamReadiness'>> {
  agentId: string;
  step: TeamsConnectStep;
  managerIsAdmin: boolean;
  teamAdminGrant?: NonNullable<TeamsInstallState['teamAdminGrant']>;
  packageDownloadUrl?: string;
  pendingOwnerInstalls?: readonly PendingOwnerInstall[];
  disconnectableTenant?: DisconnectableTenant;
}

export const teamsSessionOf = (
  agentId: string,
  step: TeamsConnectStep,
  state: TeamsInstallState | null,
  notices: TeamsNotices,
): TeamsAppSession => ({
  agentId,
  step,
  managerIsAdmin: state?.managerIsAdmin === true,
  ...notices,
  ...withoutAbsent({
    teamAdminGrant: state?.teamAdminGrant ?? undefined,
    teamEnablement: state?.teamEnablement,
    teamReadiness: state?.teamReadiness,
    packageDownloadUrl: state?.packageDownloadUrl ?? undefined,
    pendingOwnerInstalls: pendingOwnerInstallsOf(step, state),
    disconnectableTenant: state && teamsStepShowsTenant(step) ? disconnectableTenantOf(state) : undefined,
  }),
});

function pendingOwnerInstallsOf(
  step: TeamsConnectStep,
  state: TeamsInstallState | null,
): PendingOwnerInstall[] | undefined {
  if (step.kind !== 'installed' && step.kind !== 'update_pending') return undefined;
  const catalogAppId = step.kind === 'installed' ? step.catalogAppId : (state?.catalogAppId ?? null);
  const deepLink = state?.botStatus?.teamsAppUrl ?? teamsAppLink(catalogAppId, step.tenant);
  const waiting = step.installedTeams.filter(({ installedAtMs }) => installedAtMs === 0);
  return waiting.length > 0
    ? waiting.map(({ teamId, displayName }) => ({ teamId, displayName, deepLink }))
    : undefined;
}

const teamsAppLink = (catalogAppId: string | null, tenant: TeamsTenant | null): string | null =>
  catalogAppId === null || !tenant
    ? null
    : `https://teams.microsoft.com/l/app/${encodeURIComponent(catalogAppId)}?${new URLSearchParams({ tenantId: tenant.tenantId })}`;

function disconnectableTenantOf({
  tenant,
  ownerTenants,
}: TeamsInstallState): DisconnectableTenant | undefined {
  const own = ownerTenants.filter(({ ownerConsent }) => ownerConsent);
  const meant = tenant
    ? own.find(({ tenantId }) => tenantId === tenant.tenantId)
    : own.length === 1
      ? own[0]
      : undefined;
  return (
    meant && {
      tenantId: meant.tenantId,
      displayName: meant.displayName ?? tenant?.displayName ?? null,
      ...withoutAbsent({ accountEmail: meant.accountEmail }),
    }
  );
}
