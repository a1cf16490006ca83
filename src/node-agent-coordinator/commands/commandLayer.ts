import type { CallOptions } from '../../foundation/edge/portSession.ts';
import type { DeadlinePolicy } from '../../foundation/timing/deadline.ts';
import { isStringArray, isUnknownRecord } from '../../foundation/validate/records.ts';
import { COORDINATOR_LEGS_DEMAND } from '../../contracts/coordinator/methodTable.ts';
import { templateMethods } from '../../contracts/coordinator/methods/templates.ts';
import type { SendPromptArgs } from '../../contracts/coordinator/sendPromptArgs.ts';
import type { TambGatewayClient } from '../gateway/client.ts';
import type { HostControl } from '../hostControl.ts';
import type { AgentHarnessTracker } from '../routing/harnessTracker.ts';
import { commandAgentId, tailAgentId } from './commandAgentId.ts';
import { createPromptCompletion } from './completePrompt.ts';
import { createAgentDeletion } from './deleteAgents.ts';
import { parsePackedSkillReply, virtualCardOutcome } from './replyMaps.ts';
import { createRoutinesList } from './routinesList.ts';
import { unwrapServerReply } from './serverReply.ts';
import { createSkillPublishing } from './skillPublishing.ts';
import { answerWithoutGateway } from './unservedMethods.ts';

export type DispatchCommand = (method: string, args: unknown, options?: CallOptions) => Promise<unknown>;

export interface CommandLayerDeps {
  gateway: Pick<TambGatewayClient, 'call'>;
  host: Pick<HostControl, 'performServerAgentAction' | 'serverRead'>;
  tracker: Pick<AgentHarnessTracker, 'requiredAgents' | 'harnessOf' | 'noteBoxAutomationRows'>;
  /** Asks the backend whether a Bot that isn't known yet is its own. */
  lookUpAgent(agentId: string): Promise<void>;
  /** Reads the roster, unless a whole one has come since this process began. */
  ensureRoster(options: CallOptions): Promise<void>;
  readMachineId(): Promise<string | undefined>;
  isOnePasswordInstalled(): Promise<boolean>;
  cloudAgentInfoReadDeadline: DeadlinePolicy;
  /** The routines that are about to be read are the box's own. */
  onGatewayAutomationsRead?(agentId: string): void;
  log(line: string): void;
}

/** They concern the account, which only the backend knows. */
const accountMethods: readonly string[] = [
  'listVirtualCardPaymentMethods',
  'getMainAgent',
  'setMainAgent',
  'ensureDefaultMainAgent',
  'searchAgents',
  'searchMedia',
  'createAgentFromTemplate',
  ...Object.keys(templateMethods),
];

/** Brings each command to whoever answers it: the backend for its own Bots, the gateway for the rest. */
export function createCommandLayer(deps: CommandLayerDeps): DispatchCommand {
  const { gateway, host, tracker, log } = deps;
  const completePrompt = createPromptCompletion(deps);
  const listAllAutomations = createRoutinesList({
    callGateway: gateway.call,
    serverRead: host.serverRead,
    serverAgentIds: () => [...tracker.requiredAgents],
    noteBoxRoutines: tracker.noteBoxAutomationRows,
    log,
  });
  const deleteAgents = createAgentDeletion({
    callGateway: gateway.call,
    performServerAgentAction: host.performServerAgentAction,
    harnessOf: tracker.harnessOf,
    log,
  });

  /** Before the first roster, a Bot of the backend would pass for one of the box. */
  const learnWhoseBot = async (method: string, args: unknown, options?: CallOptions) => {
    const agentId = commandAgentId(method, args) ?? tailAgentId(method, args);
    if (agentId === undefined || tracker.harnessOf(agentId) !== undefined) return;
    await deps.lookUpAgent(agentId);
    if (tracker.harnessOf(agentId) !== undefined) return;
    const mayWake = COORDINATOR_LEGS_DEMAND[method] === 'person';
    await deps.ensureRoster({ ...options, ...(!mayWake && { demand: 'background' }) });
  };
  const isForServer = async (method: string, args: unknown, options?: CallOptions) => {
    if (accountMethods.includes(method)) return true;
    await learnWhoseBot(method, args, options);
    const agentId = commandAgentId(method, args);
    return agentId !== undefined && tracker.requiredAgents.has(agentId);
  };
  const askGateway: DispatchCommand = async (method, args, options) => {
    const answer = answerWithoutGateway(method);
    if (answer) return answer();
    if (method === 'getAgentAutomations') {
      const agentId = commandAgentId(method, args);
      if (agentId !== undefined) deps.onGatewayAutomationsRead?.(agentId);
    }
    const reply = await gateway.call(method, args, options);
    if (method === 'resolveVirtualCardApproval') return virtualCardOutcome(reply, args);
    return method === 'packSkillForPublish' ? parsePackedSkillReply(reply) : reply;
  };

  const publishSkills = createSkillPublishing({ askGateway, host });

  return async (method, given, options) => {
    const publishing = publishSkills(method, given, options);
    if (publishing) return publishing;
    if (method === 'listAllAutomations') return listAllAutomations(options);
    if (method === 'deleteAgents' && isUnknownRecord(given) && isStringArray(given.ids))
      return deleteAgents(given.ids, options);
    if (method === 'getCloudAgentInfo') {
      const read = (signal: AbortSignal) => host.serverRead(method, given, signal);
      return unwrapServerReply(method, await deps.cloudAgentInfoReadDeadline.run(read, options?.signal));
    }
    const args = method === 'sendPrompt' ? await completePrompt(given as SendPromptArgs) : given;
    if (await isForServer(method, args, options)) {
      const reply = await host.performServerAgentAction({ method, args });
      // The box lists the backend's Bots, too, and passes on what the backend can't be asked for directly.
      if (reply.status !== 'unimplemented') return unwrapServerReply(method, reply);
    }
    return askGateway(method, args, options);
  };
}
