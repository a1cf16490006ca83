import type { MainEdgeHandlers } from '../../hostArea.ts';
import type { ServerRosters } from '../server-bots/serverRosters.ts';
import type { OrvoBot } from './orvoBot.ts';

export const teamsAppHandlers = ({
  teams,
  teamsAccountLink,
  rosters: { outdatedBy },
}: Pick<OrvoBot, 'teams' | 'teamsAccountLink'> & { rosters: Pick<ServerRosters, 'outdatedBy'> }) =>
  ({
    getOrvoBotTeamsInstallState: ({ agentId, consentNonce }) =>
      teams.getInstallState({ agentId, ...(consentNonce !== null && { consentNonce }) }),
    startOrvoBotTeamsConnect: teams.startConnect,
    // The roster says which Bots are in Teams.
    installOrvoBotTeamsApp: (request) => outdatedBy(teams.install(request)),
    reinstallOrvoBotTeamsApp: (request) => outdatedBy(teams.reinstall(request)),
    uninstallOrvoBotTeamsApp: ({ agentId }) => outdatedBy(teams.uninstall(agentId)),
    disconnectOrvoBotTeamsAccount: (request) => outdatedBy(teams.disconnect(request)),

    getMicrosoftTeamsAccountLinkStatus: teamsAccountLink.getStatus,
    startMicrosoftTeamsAccountLink: teamsAccountLink.start,
    unlinkMicrosoftTeamsAccount: ({ tenantId }) => teamsAccountLink.unlink(tenantId),
  }) satisfies Partial<MainEdgeHandlers>;
