import { Code, ConnectError } from '@connectrpc/connect';
import type { ArgsOf } from '../../../contracts/host/mainEdge.ts';
import type { AutomationListing, AutomationWrite } from '../../../contracts/host/teamBotAutomations.ts';
import { AgentsMethods } from '../../../proto/duzaziru/v1/agents_pb.js';
import {
  type OrvoBotAgentRoutine,
  TasksAndAutomationsMethods,
} from '../../../proto/duzaziru/v1/tasks_and_automations_pb.js';
import { serviceOf } from '../../../proto/serviceOf.ts';
import { isConnectError } from '../../accounts/backend/connectErrors.ts';
import { automationPolicyOf } from '../clients/agentFacts.ts';
import { type BotClientDeps, botClient, requireField } from '../clients/botClient.ts';
import { connectErrorDetail } from '../clients/connectErrorDetail.ts';
import { automationOf } from './automationRecords.ts';

const RoutinesService = serviceOf('duzaziru.v1.OrvoBotService', TasksAndAutomationsMethods);
const AgentsService = serviceOf('duzaziru.v1.OrvoBotService', AgentsMethods);

const REASONS = new Map<Code, 'forbidden' | 'not_found' | 'refused'>([
  [Code.PermissionDenied, 'forbidden'],
  [Code.NotFound, 'not_found'],
  [Code.InvalidArgument, 'refused'],
  [Code.FailedPrecondition, 'refused'],
]);

async function write<Updated>(change: () => Promise<Updated>): Promise<AutomationWrite<Updated>> {
  try {
    return { kind: 'updated', ...(await change()) };
  } catch (error) {
    const reason = error instanceof ConnectError ? REASONS.get(error.code) : undefined;
    return {
      kind: 'failed',
      reason: reason ?? 'unknown',
      message: (reason && connectErrorDetail(error)) ?? null,
    };
  }
}

const writeRoutine = (
  procedure: string,
  call: () => Promise<{ routine?: OrvoBotAgentRoutine | undefined }>,
) =>
  write(async () => ({
    automation: automationOf(requireField(procedure, 'routine', (await call()).routine)),
  }));

/** The routines of a team Bot. A write that fails says so in its answer. */
export function createTeamBotAutomationsClient(deps: BotClientDeps, readTimeZone: () => string | null) {
  const { service, callOptions } = botClient(RoutinesService, deps);
  const { service: agents } = botClient(AgentsService, deps);
  const inZone = <Request>(request: Request) => ({ ...request, timeZone: readTimeZone() ?? undefined });
  return {
    async list(agentId: string): Promise<AutomationListing> {
      try {
        const { routines, routinePolicy } = await service().listOrvoBotAgentRoutines(
          inZone({ agentId }),
          callOptions,
        );
        const policy = routinePolicy ? automationPolicyOf(routinePolicy) : null;
        return { kind: 'available', automations: routines.map(automationOf), policy };
      } catch (error) {
        if (isConnectError(error, Code.Unimplemented, Code.FailedPrecondition))
          return { kind: 'unavailable' };
        throw error;
      }
    },
    setEnabled: (change: ArgsOf<'setTeamBotAutomationEnabled'>) =>
      writeRoutine('SetOrvoBotAgentRoutineEnabled', () =>
        service().setOrvoBotAgentRoutineEnabled(inZone(change), callOptions),
      ),
    setForTeam: (change: ArgsOf<'setTeamBotAutomationForTeam'>) =>
      writeRoutine('SetOrvoBotAgentRoutineForTeam', () =>
        service().setOrvoBotAgentRoutineForTeam(inZone(change), callOptions),
      ),
    setCollaboratorCreation: ({ agentId, allow }: ArgsOf<'setTeamBotCollaboratorAutomationCreation'>) =>
      write(async () => {
        const { routinePolicy } = await agents().setOrvoBotAgentAllowCollaboratorAutomationCreation(
          { id: agentId, allow },
          callOptions,
        );
        if (!routinePolicy) throw new ConnectError('Missing policy', Code.DataLoss);
        return { policy: automationPolicyOf(routinePolicy) };
      }),
  };
}
