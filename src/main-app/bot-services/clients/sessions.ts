import { AgentStateMethods, OrvoBotAgentSessionKind } from '../../../proto/duzaziru/v1/agent_state_pb.js';
import { serviceOf } from '../../../proto/serviceOf.ts';
import { type BotClientDeps, botClient, readEnum } from './botClient.ts';

const KINDS = new Map([
  [OrvoBotAgentSessionKind.MAIN, 'main'],
  [OrvoBotAgentSessionKind.SLACK_DM, 'slack_dm'],
  [OrvoBotAgentSessionKind.SLACK_THREAD, 'slack_thread'],
  [OrvoBotAgentSessionKind.DM, 'dm'],
  [OrvoBotAgentSessionKind.GROUP, 'group'],
  [OrvoBotAgentSessionKind.TEAMS_DM, 'teams_dm'],
  [OrvoBotAgentSessionKind.TEAMS_THREAD, 'teams_thread'],
  [OrvoBotAgentSessionKind.TEAMS_GROUP_CHAT, 'teams_group_chat'],
]);

/** One conversation of a Bot that has several. */
export interface AgentSession {
  sessionId: string;
  kind: string;
  createdAtMs: number;
  updatedAtMs: number;
  lastActivityAtMs: number | null;
}

export interface AgentSessionsClient {
  list(agentId: string): Promise<AgentSession[]>;
}

const SessionsService = serviceOf('duzaziru.v1.OrvoBotService', AgentStateMethods);

export function createAgentSessionsClient(deps: BotClientDeps): AgentSessionsClient {
  const { service, callOptions } = botClient(SessionsService, deps);
  const source = { procedure: 'ListOrvoBotAgentSessions', field: 'kind' };
  return {
    async list(agentId) {
      const { sessions } = await service().listOrvoBotAgentSessions({ agentId }, callOptions);
      return sessions.map(({ sessionId, kind, createdAtMs, updatedAtMs, lastActivityAtMs }) => ({
        sessionId,
        kind: readEnum(source, kind, KINDS, { unspecified: 'unknown', unknown: 'unknown' }),
        createdAtMs: Number(createdAtMs),
        updatedAtMs: Number(updatedAtMs),
        lastActivityAtMs: lastActivityAtMs ? Number(lastActivityAtMs) : null,
      }));
    },
  };
}
