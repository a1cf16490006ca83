import { OrvoBotTeamsInstallState as State } from '../../proto/duzaziru/v1/teams_app_pb.js';
import { originalOf } from '../sharing/botAccess.ts';
import type { CloudAccount } from '../world/accounts.ts';
import { appOf, organizationNamed, type TeamsApp } from './organizations.ts';

export const APP_STATES: Record<TeamsApp['status'], State> = {
  'being-made': State.PROVISIONING,
  pending: State.PENDING_ADMIN_APPROVAL,
  installed: State.INSTALLED,
  'removed-there': State.REMOVED_IN_TEAMS,
};

export const teamsConnectionsOf = (account: CloudAccount) =>
  account.bots.all().flatMap((held) => {
    const original = held.runsOn === 'server' ? originalOf(account, held) : undefined;
    const app = original && appOf(original);
    return app
      ? {
          agentId: held.id,
          installState: APP_STATES[app.status],
          tenantId: app.organizationId,
          tenantDisplayName: organizationNamed(app.organizationId)?.name,
          installedTeamCount: app.teams.length,
        }
      : [];
  });
