import { Code } from '@connectrpc/connect';
import { parseAgentId } from '../../../foundation/model/bots/agentId.ts';
import {
  AgentsMethods,
  type OrvoBotAgent,
  type OrvoBotAgentTeamSignals,
} from '../../../proto/duzaziru/v1/agents_pb.js';
import type { OrvoBotSlackConnection } from '../../../proto/duzaziru/v1/slack_app_pb.js';
import {
  OrvoBotTeamsInstallState,
  type OrvoBotTeamsConnection,
} from '../../../proto/duzaziru/v1/teams_app_pb.js';
import { serviceOf } from '../../../proto/serviceOf.ts';
import { isConnectError } from '../../accounts/backend/connectErrors.ts';
import type { TeamAgent } from '../../../contracts/host/serverRoster.ts';
import { withoutAbsent } from '../../../foundation/withoutAbsent.ts';
import { groupMemberIdsOf, type PhotoReference, profileOf, teamFactsOf } from './agentFacts.ts';
import { type BotClientDeps, botClient } from './botClient.ts';

/** The Bots that a user sees in their teams. */
export interface OrvoBotAgentsClient {
  listAgents(): Promise<TeamAgent[]>;
}

const AgentsService = serviceOf('duzaziru.v1.OrvoBotService', AgentsMethods);

export function createAgentsClient(
  deps: BotClientDeps,
  { photoOf }: { photoOf: PhotoReference },
): OrvoBotAgentsClient {
  const { service, callOptions } = botClient(AgentsService, deps);

  const summaryOf = (
    agent: OrvoBotAgent,
    connections: { slack: Connections<OrvoBotSlackConnection>; teams: Connections<OrvoBotTeamsConnection> },
    place?: { teamRank: number; signals: OrvoBotAgentTeamSignals | undefined },
  ): TeamAgent[] => {
    const agentId = parseAgentId(agent.agentId);
    if (agentId === null) return [];
    const { signals } = place ?? {};
    const teams = connections.teams.get(agentId);
    const facts = {
      ...teamFactsOf(agent, { slack: connections.slack.get(agentId), photoOf }),
      ...profileOf(agent, photoOf),
      agentId,
      createdAtMs: Number(agent.createdAtMs),
      updatedAtMs: Number(agent.updatedAtMs),
      harness: agent.harness,
    };
    return [
      {
        ...(signals?.slackLinked && {
          slackStatus: 'connected' as const,
          ...(signals.slackWorkspaceName && { slackWorkspaceName: signals.slackWorkspaceName }),
        }),
        ...facts,
        ...withoutAbsent({
          memberAgentIds: groupMemberIdsOf(agent),
          teamsConnected: teams && CONNECTED_TEAMS.includes(teams.installState),
          teamRank: place?.teamRank,
          addedUserCount: signals?.addedUsers === undefined ? undefined : Number(signals.addedUsers),
        }),
      },
    ];
  };

  const listTeamAgents = async () => {
    try {
      return await service().listOrvoBotTeamAgents({}, callOptions);
    } catch (error) {
      // Older backends rank nothing.
      if (isConnectError(error, Code.Unimplemented)) return null;
      throw error;
    }
  };

  return {
    async listAgents() {
      const ranked = await listTeamAgents();
      if (ranked)
        return ranked.entries.flatMap(({ agent, signals }, teamRank) =>
          agent ? summaryOf(agent, connectionsOf(ranked), { teamRank, signals }) : [],
        );
      const listing = await service().listOrvoBotAgents({ includeTeamAgents: true }, callOptions);
      return listing.agents.flatMap((agent) => summaryOf(agent, connectionsOf(listing)));
    },
  };
}

type Connections<Connection> = ReadonlyMap<string, Connection>;

const CONNECTED_TEAMS: readonly OrvoBotTeamsInstallState[] = [
  OrvoBotTeamsInstallState.INSTALLED,
  OrvoBotTeamsInstallState.UPDATE_PENDING,
];

export const byAgent = <Connection extends { agentId: string }>(
  connections: readonly Connection[],
): Connections<Connection> => new Map(connections.map((connection) => [connection.agentId, connection]));

const connectionsOf = (listing: {
  slackConnections: readonly OrvoBotSlackConnection[];
  teamsConnections: readonly OrvoBotTeamsConnection[];
}) => ({ slack: byAgent(listing.slackConnections), teams: byAgent(listing.teamsConnections) });
