import { Code } from '@connectrpc/connect';
import type { ServerRoster } from '../../../contracts/host/serverRoster.ts';
import { parseAgentId } from '../../../foundation/model/bots/agentId.ts';
import { AgentsMethods } from '../../../proto/duzaziru/v1/agents_pb.js';
import { serviceOf } from '../../../proto/serviceOf.ts';
import type { BackendAccess } from '../../accounts/backend/backendAccess.ts';
import { isConnectError } from '../../accounts/backend/connectErrors.ts';
import type { PhotoReference } from '../clients/agentFacts.ts';
import { byAgent } from '../clients/agents.ts';
import { botClient } from '../clients/botClient.ts';
import type { RuntimeCapabilitiesCache } from './runtimeCapabilities.ts';
import { toServerAgentRecord } from './serverAgentRecord.ts';

const AgentsService = serviceOf('duzaziru.v1.OrvoBotService', AgentsMethods);

export async function readServerRoster(
  access: BackendAccess,
  { capabilities, photoOf }: { capabilities: RuntimeCapabilitiesCache; photoOf: PhotoReference },
): Promise<ServerRoster> {
  const isEnabled = await capabilities.isServerRosterEnabled(access).catch((error: unknown) => {
    if (isConnectError(error, Code.FailedPrecondition)) return false;
    throw error;
  });
  if (!isEnabled) return { status: 'disabled' };

  const { service, callOptions } = botClient(AgentsService, { access });
  const listing = await service().listOrvoBotAgents({}, callOptions);
  const onServer = listing.agents.filter(({ harness }) => harness === 'temporal');
  const slack = byAgent(listing.slackConnections);
  return {
    status: 'ready',
    agents: onServer
      .filter(({ agentId }) => parseAgentId(agentId) !== null)
      .map((agent) => toServerAgentRecord(agent, { slack: slack.get(agent.agentId), photoOf })),
    boxAgentCount: listing.agents.length - onServer.length,
    ...((await capabilities.isTemporalCreationEnabled(access)) && { isTemporalCreationEnabled: true }),
  };
}
