import { AgentsMethods, OrvoBotAgentKind } from '../../proto/duzaziru/v1/agents_pb.js';
import { RuntimeCapabilitiesMethods } from '../../proto/duzaziru/v1/runtime_capabilities_pb.js';
import { backendMethods, callerOf } from '../backend/methods.ts';
import type { Bot } from '../world/bots.ts';

const toMessage = (bot: Bot) => ({
  agentId: bot.id,
  name: bot.name,
  description: bot.description,
  title: bot.title,
  avatarShape: bot.avatarShape,
  avatarColor: bot.avatarColor,
  harness: 'temporal',
  kind: OrvoBotAgentKind.AGENT,
  createdAtMs: BigInt(bot.createdAtMs),
  updatedAtMs: BigInt(bot.updatedAtMs),
});

export const rosterMethods = [
  backendMethods('OrvoBotService', RuntimeCapabilitiesMethods, {
    getOrvoBotRuntimeCapabilities: () => ({ capabilities: { durableIdentityEnabled: true } }),
  }),
  backendMethods('OrvoBotService', AgentsMethods, {
    listOrvoBotAgents: (_, context) => ({
      agents: callerOf(context)
        .bots.all()
        .filter((bot) => bot.runsOn === 'server')
        .map(toMessage),
    }),
    listOrvoBotTeamAgents: () => ({}),
  }),
];
