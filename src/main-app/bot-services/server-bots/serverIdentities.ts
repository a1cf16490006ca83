import type { AgentIdentity } from '../../../contracts/coordinator/agentStatus.ts';
import type { ServerRoster, TeamAgent } from '../../../contracts/host/serverRoster.ts';
import { reportDesktopEdgeFailure } from '../../../foundation/errors/edgeFailures.ts';
import { withoutAbsent } from '../../../foundation/withoutAbsent.ts';

/** Everybody on the server who may write to the user: their own Bots, and their teammates' Bots and group chats. */
export async function readServerIdentities(
  ownRoster: Promise<ServerRoster>,
  teamAgents: Promise<readonly TeamAgent[]>,
): Promise<AgentIdentity[]> {
  const [own, ofTeams] = await Promise.all([
    ownRoster,
    // The user's own Bots don't depend on that list.
    teamAgents.catch((error: unknown) => {
      reportDesktopEdgeFailure('os-notifications', 'team-agents', error);
      return [];
    }),
  ]);
  const teammates = ofTeams
    .filter(({ viewerIsOwner }) => viewerIsOwner === false)
    .map(({ agentId: id, name, memberAgentIds, people }) => ({
      id,
      name,
      isGroup: memberAgentIds !== undefined,
      memberIds: memberAgentIds ?? [],
      ...withoutAbsent({ people }),
    }));
  return [...(own.status === 'ready' ? own.agents : []), ...teammates];
}
