import type { CallOptions } from '../../foundation/edge/portSession.ts';
import { createKeyedTaskQueue } from '../../foundation/tasks/taskQueue.ts';
import { isStringArray, isUnknownRecord, ownMember } from '../../foundation/validate/records.ts';
import {
  type CoordinatorMethod,
  declarationOf,
  type MethodArgs,
} from '../../contracts/coordinator/methodTable.ts';
import type { AgentHarnessTracker } from '../routing/harnessTracker.ts';
import { createPromptEnrichment } from './enrichPrompt.ts';
import { createDeclaredService, type DeclaredServiceDeps } from './declaredService.ts';
import { createAgentDeletion } from './deleteAgents.ts';
import { createRoutinesList } from './routinesList.ts';
import { createSkillPublishing } from './skillPublishing.ts';

export type DispatchCommand = (method: string, args: unknown, options?: CallOptions) => Promise<unknown>;

export interface CommandLayerDeps extends DeclaredServiceDeps {
  tracker: Pick<AgentHarnessTracker, 'requiredAgents' | 'harnessOf' | 'noteBoxAutomationRows' | 'forget'>;
  /** A Bot was made that no roster has named yet. */
  noteNewAgent(row: unknown): void;
  readMachineId(): Promise<string | undefined>;
  isOnePasswordInstalled(): Promise<boolean>;
  log(line: string): void;
}

/** For methods that need more than a call to the service that their declaration names. */
type Handlers = {
  readonly [Method in CoordinatorMethod]?: (
    args: MethodArgs<Method>,
    options?: CallOptions,
  ) => Promise<unknown>;
};

/** Answers each command, and learns from the answers which Bots there are. */
export function createCommandLayer(deps: CommandLayerDeps): DispatchCommand {
  const { gateway, host, tracker, log } = deps;
  const { ask, askBox, learnWhoseBot } = createDeclaredService(deps);
  const completePrompt = createPromptEnrichment(deps);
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
  /** Asks only the box: the backend's transcripts are read another way, not through the host. */
  const readTail = (method: string) => async (args: unknown, options?: CallOptions) => {
    await learnWhoseBot(method, args, options);
    return askBox(method, args, options);
  };

  const handlers: Handlers = {
    ...createSkillPublishing({ askBox, host }),
    sendPrompt: async (args, options) => ask('sendPrompt', await completePrompt(args), options),
    openAgentTail: readTail('openAgentTail'),
    getAgentTranscriptTail: readTail('getAgentTranscriptTail'),
    listAllAutomations: (_, options) => listAllAutomations(options),
    async getAgentAutomations(args, options) {
      await learnWhoseBot('getAgentAutomations', args, options);
      // If the Bot later turns out to be the backend's, the box's rows for it were wrong.
      tracker.noteBoxAutomationRows(args.id);
      return ask('getAgentAutomations', args, options);
    },
    async deleteAgents({ ids }, options) {
      const reply = await deleteAgents(ids, options);
      const { refusedAgentIds, failedAgentIds } = isUnknownRecord(reply) ? reply : {};
      const kept = [refusedAgentIds, failedAgentIds].flatMap((list) => (isStringArray(list) ? list : []));
      for (const id of ids) if (!kept.includes(id)) tracker.forget(id);
      return reply;
    },
  };

  const serve: DispatchCommand = async (method, args, options) => {
    const handle = ownMember(handlers as Record<string, Handlers[CoordinatorMethod]>, method);
    const reply = await (handle ? handle(args as never, options) : ask(method, args, options));
    if (declarationOf(method)?.makesAgent && isUnknownRecord(reply)) deps.noteNewAgent(reply.agent);
    return reply;
  };
  /** A window that has closed may have left an answer on its way. A second one beside it could be carried out, too. */
  const cardAnswers = createKeyedTaskQueue();

  return (method, args, options = {}) => {
    if (!declarationOf(method)?.outlivesCaller) return serve(method, args, options);
    const { signal: _, ...how } = options;
    const { agentId, entryId } = isUnknownRecord(args) ? args : {};
    return cardAnswers.run(JSON.stringify([agentId, entryId]), () => serve(method, args, how));
  };
}
