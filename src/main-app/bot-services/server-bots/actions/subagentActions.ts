import { TasksAndAutomationsMethods } from '../../../../proto/duzaziru/v1/tasks_and_automations_pb.js';
import { serviceOf } from '../../../../proto/serviceOf.ts';
import { botClient } from '../../clients/botClient.ts';
import { checkedRequests } from './checkedRequests.ts';

const SubagentsService = serviceOf('duzaziru.v1.OrvoBotService', TasksAndAutomationsMethods);

export const subagentActions = checkedRequests({
  async getSubagents({ id }, { access }) {
    const { service, callOptions } = botClient(SubagentsService, { access });
    const { subagents } = await service().listOrvoBotSubagents({ agentId: id }, callOptions);
    return subagents.map(({ subagentId, subagentType, title, startedAtMs, freshUntilMs }) => ({
      subagentId,
      subagentType,
      title,
      startedAtMs: Number(startedAtMs),
      ...(freshUntilMs > 0n && { freshUntilMs: Number(freshUntilMs) }),
    }));
  },
});
