import { routinesIn } from '../../../../contracts/coordinator/routine.ts';
import {
  type OrvoBotAgentAutomation,
  TasksAndAutomationsMethods,
} from '../../../../proto/duzaziru/v1/tasks_and_automations_pb.js';
import { serviceOf } from '../../../../proto/serviceOf.ts';
import { botClient } from '../../clients/botClient.ts';
import { capabilitiesOf, recordIn } from '../../contents/automationRecords.ts';
import { checkedRequests } from './checkedRequests.ts';

const RoutinesService = serviceOf('duzaziru.v1.OrvoBotService', TasksAndAutomationsMethods);

const routinesOf = ({ automations }: { automations: OrvoBotAgentAutomation[] }) =>
  routinesIn(
    automations.map(({ automationId, recordJson, viewerPermissions }) => ({
      ...recordIn(recordJson),
      id: automationId,
      ...(viewerPermissions && { viewerCapabilities: capabilitiesOf(viewerPermissions) }),
    })),
  );

/** The routines of a Bot on the server. */
export function routineActions({ readTimeZone }: { readTimeZone(): string | null }) {
  const inZone = <Request extends { id: string }>({ id, ...request }: Request) => ({
    ...request,
    agentId: id,
    timeZone: readTimeZone() ?? undefined,
  });
  return checkedRequests({
    async getAgentAutomations(bot, { access }) {
      const { service, callOptions } = botClient(RoutinesService, { access });
      return routinesOf(await service().listOrvoBotAgentAutomations(inZone(bot), callOptions));
    },
    async setAgentAutomationEnabled(change, { access }) {
      const { service, callOptions } = botClient(RoutinesService, { access });
      return routinesOf(await service().setOrvoBotAgentAutomationEnabled(inZone(change), callOptions));
    },
    async deleteAgentAutomation(routine, { access }) {
      const { service, callOptions } = botClient(RoutinesService, { access });
      return routinesOf(await service().deleteOrvoBotAgentAutomation(inZone(routine), callOptions));
    },
    async runAgentAutomationNow({ id, ...run }, { access }) {
      const { service, callOptions } = botClient(RoutinesService, { access });
      await service().runOrvoBotAgentAutomationNow({ ...run, agentId: id }, callOptions);
      return null;
    },
  });
}
