import { Code } from '@connectrpc/connect';
import { parseAgentId } from '../../../foundation/model/bots/agentId.ts';
import { AgentsMethods } from '../../../proto/duzaziru/v1/agents_pb.js';
import { serviceOf } from '../../../proto/serviceOf.ts';
import type { BackendAccess } from '../../accounts/backend/backendAccess.ts';
import { isConnectError } from '../../accounts/backend/connectErrors.ts';
import type { ServerRoster } from '../../../contracts/host/serverRoster.ts';
import type { PhotoReference } from '../clients/agentFacts.ts';
import { byAgent } from '../clients/agents.ts';
import { botClient } from '../clients/botClient.ts';
import { identityKeyOf, type RuntimeCapabilitiesCache } from './runtimeCapabilities.ts';
import { toServerAgentRecord } from './serverAgentRecord.ts';

/** The user's Bots that live on the server. */
export interface ServerAgentRoster {
  read(access: BackendAccess): Promise<ServerRoster>;
  /** The Bot is deleted. The backend may go on listing it for a while. */
  applyAgentRemoval(agentId: string): void;
}

const AgentsService = serviceOf('duzaziru.v1.OrvoBotService', AgentsMethods);

export function createServerAgentRoster({
  capabilities,
  photoOf,
}: {
  capabilities: RuntimeCapabilitiesCache;
  photoOf: PhotoReference;
}): ServerAgentRoster {
  /** Of whoever has read last. The same Bot may be there for the next one. */
  const removed = new Set<string>();
  let reader: string | null = null;

  const isEnabled = async (access: BackendAccess) => {
    try {
      return await capabilities.isServerRosterEnabled(access);
    } catch (error) {
      if (isConnectError(error, Code.FailedPrecondition)) return false;
      throw error;
    }
  };

  return {
    async read(access) {
      if (!(await isEnabled(access))) return { status: 'disabled' };
      const identity = await identityKeyOf(access);
      if (reader !== null && identity !== reader) removed.clear();
      reader = identity;
      const { service, callOptions } = botClient(AgentsService, { access });
      const listing = await service().listOrvoBotAgents({}, callOptions);
      const onServer = listing.agents.filter(({ harness }) => harness === 'temporal');
      const slack = byAgent(listing.slackConnections);
      const agents = onServer.flatMap((agent) => {
        const id = parseAgentId(agent.agentId);
        if (id === null || removed.has(id)) return [];
        return toServerAgentRecord(agent, { id, slack: slack.get(id), photoOf });
      });
      return { status: 'ready', agents, boxAgentCount: listing.agents.length - onServer.length };
    },
    applyAgentRemoval: (agentId) => void removed.add(agentId),
  };
}
