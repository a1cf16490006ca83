import type { SignedInAccount } from '../../accounts/signedInAccount.ts';
import type { MainEdgeHandlers } from '../../hostArea.ts';
import type { ServerAgentRoster } from '../server-bots/serverAgentRoster.ts';
import type { OrvoBot } from './orvoBot.ts';

export interface AgentHandlerDeps extends Pick<OrvoBot, 'team' | 'agentPreference' | 'sessions'> {
  account: Pick<SignedInAccount, 'read'>;
  roster: Pick<ServerAgentRoster, 'read'>;
}

export const agentHandlers = ({ account, roster, team, agentPreference, sessions }: AgentHandlerDeps) =>
  ({
    readServerRoster: () => account.read(roster.read),
    listOrvoBotTeamAgents: team.listAgents,
    listOrvoBotAgentSessions: ({ agentId }) => sessions.list(agentId),
    getOrvoBotAgentPreference: ({ agentId }) => agentPreference.get(agentId),
    setOrvoBotAgentPreference: agentPreference.set,
  }) satisfies Partial<MainEdgeHandlers>;
