import { runDeleteAgentsFlow } from '../../../bots/deleting/deleteAgents.ts';
import type { AgentRow } from '../../../client/roster/agentRow.ts';
import { type ActionDeps, nameOf } from './actionDeps.ts';

export function requestDelete(agents: readonly AgentRow[], deps: ActionDeps): Promise<void> {
  const { client, state, texts } = deps;
  const account = client.accountScope();
  return runDeleteAgentsFlow({
    agents: agents.map((agent) => ({ ...agent, name: nameOf(agent, deps) })),
    texts,
    alert: client.alert,
    readFreshAccess: (serverId) => client.desktop.getOrvoBotAgentAccess({ serverId }),
    isSameAccount: () => !account.aborted,
    deleteAgents(ids) {
      state.clearSelection();
      return client.roster.deleteAgents(ids);
    },
  });
}
