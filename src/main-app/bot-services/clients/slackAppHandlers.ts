import type { MainEdgeHandlers } from '../../hostArea.ts';
import type { ServerRosters } from '../server-bots/serverRosters.ts';
import type { OrvoBot } from './orvoBot.ts';

export const slackAppHandlers = ({
  slack,
  rosters: { outdatedBy },
}: Pick<OrvoBot, 'slack'> & { rosters: Pick<ServerRosters, 'outdatedBy'> }) =>
  ({
    getOrvoBotSlackInstallState: ({ agentId }) => slack.getInstallState(agentId),
    startOrvoBotSlackConnect: ({ agentId }) => slack.startConnect(agentId),
    // The roster says in which workspace a Bot is.
    installOrvoBotSlackApp: (request) => outdatedBy(slack.install(request)),
    reinstallOrvoBotSlackApp: ({ agentId, automatic }) => outdatedBy(slack.reinstall(agentId, automatic)),
    uninstallOrvoBotSlackApp: (request) => outdatedBy(slack.uninstall(request)),
  }) satisfies Partial<MainEdgeHandlers>;
