import type { ArgsOf } from '../../../contracts/host/mainEdge.ts';
import type { TeamsAccountLinkStart, TeamsAccountLinkStatus } from '../../../contracts/host/teamsApp.ts';
import { backendAccessForSlot } from '../../accounts/backend/accountClients.ts';
import type { BackendAccess } from '../../accounts/backend/backendAccess.ts';
import { designatedTeam, fetchTeamMemberships } from '../../accounts/account-data/teams.ts';
import { type BotClientDeps, botClient, requireField } from './botClient.ts';
import { refusalOrThrow } from './sharingRefusal.ts';
import { TeamsService } from './teamsApp.ts';
import { type Dashboard, enablementOf } from './teamsDashboard.ts';

/** Ties the user to their own identities in Microsoft Teams. */
export interface TeamsAccountLinkClient {
  getStatus(): Promise<TeamsAccountLinkStatus>;
  start(request: ArgsOf<'startMicrosoftTeamsAccountLink'>): Promise<TeamsAccountLinkStart>;
  unlink(tenantId: string): Promise<{ unlinked: boolean }>;
}

export function createTeamsAccountLinkClient(
  deps: BotClientDeps,
  dashboard: Dashboard,
): TeamsAccountLinkClient {
  const { service, callOptions } = botClient(TeamsService, deps);

  /** Whether a user may link depends on a team, so the call names one even while none is selected. */
  async function serviceWithTeam(access: BackendAccess) {
    const team =
      (await access.getTeamId()) === undefined
        ? designatedTeam(await fetchTeamMemberships(access))
        : undefined;
    const inTeam = team ? { ...access, getTeamId: async () => team.id } : access;
    return botClient(TeamsService, { ...deps, access: inTeam }).service();
  }

  return {
    async getStatus() {
      const teamService = await serviceWithTeam(deps.access);
      const { links, teamEnablement } = await teamService.getMicrosoftTeamsAccountLinkStatus({}, callOptions);
      return {
        links: links.map(({ tenantId, aadObjectId, linkedAtMs, teamsUserId }) => ({
          tenantId,
          aadObjectId,
          linkedAtMs: Number(linkedAtMs),
          teamsUserId: teamsUserId ?? null,
        })),
        teamEnablement: teamEnablement ? enablementOf(teamEnablement, dashboard) : null,
      };
    },

    async start({ tenantHint, accountSlot }) {
      const teamService = await serviceWithTeam(backendAccessForSlot(deps.access, accountSlot));
      try {
        const { authorizationUrl } = await teamService.startMicrosoftTeamsAccountLink(
          tenantHint === null ? {} : { tenantHint },
          callOptions,
        );
        return {
          authorizationUrl: requireField('StartMicrosoftTeamsAccountLink', 'URL', authorizationUrl),
        };
      } catch (error) {
        return { refused: refusalOrThrow(error).message };
      }
    },

    async unlink(tenantId) {
      const { unlinked } = await service().unlinkMicrosoftTeamsAccount({ tenantId }, callOptions);
      return { unlinked };
    },
  };
}
