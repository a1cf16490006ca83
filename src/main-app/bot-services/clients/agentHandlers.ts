import type { SignedInAccount } from '../../accounts/signedInAccount.ts';
import type { MainEdgeHandlers } from '../../hostArea.ts';
import type { ServerRosters } from '../server-bots/serverRosters.ts';
import type { OrvoBot } from './orvoBot.ts';

export interface AgentHandlerDeps extends Pick<OrvoBot, 'team' | 'agentPreference' | 'sessions'> {
  account: Pick<SignedInAccount, 'read'>;
  rosters: Pick<ServerRosters, 'of'>;
}

export const agentHandlers = ({ account, rosters, team, agentPreference, sessions }: AgentHandlerDeps) =>
  ({
    readServerRoster: ({ isOutdated }) =>
      account.read(async (access) => {
        const roster = await rosters.of(access);
        if (isOutdated) roster.noteRosterChanged();
        return roster.read();
      }),
    listOrvoBotTeamAgents: team.listAgents,
    listOrvoBotAgentSessions: ({ agentId }) => sessions.list(agentId),
    getOrvoBotAgentPreference: ({ agentId }) => agentPreference.get(agentId),
    setOrvoBotAgentPreference: agentPreference.set,
  }) satisfies Partial<MainEdgeHandlers>;
