import type { HandlerContext } from '@connectrpc/connect';
import { AgentsMethods } from '../../proto/duzaziru/v1/agents_pb.js';
import {
  OrvoBotAutomationAction as Action,
  TasksAndAutomationsMethods,
} from '../../proto/duzaziru/v1/tasks_and_automations_pb.js';
import { backendMethods, callerOf } from '../backend/methods.ts';
import { routinePolicyOf } from '../bots/botRecord.ts';
import { Refused } from '../world/refused.ts';
import { keptOfBot } from './keptOfBot.ts';

const ROUTINE = { name: 'Weekly report', schedule: '0 9 * * 1', triggerDescription: 'Mondays at 9:00' };
const AUTOMATION_ID = 'weekly-report';

const switchesOf = (context: HandlerContext, agentId: string) =>
  keptOfBot(context, agentId, 'team routine', () => ({ isEnabled: true, isTeamRoutine: false }));

function routineOf(context: HandlerContext, agentId: string) {
  const { identity, bots } = callerOf(context);
  const switches = switchesOf(context, agentId);
  const createdAt = bots.require(agentId).createdAtMs;
  const trigger = { type: 'cron', schedule: ROUTINE.schedule };
  const record = {
    ...ROUTINE,
    prompt: 'Write the weekly report.',
    filePath: '',
    runs: [],
    trigger,
    createdAt,
  };
  return {
    ...ROUTINE,
    ...switches,
    automationId: AUTOMATION_ID,
    routineId: `routine-of-${agentId}`,
    triggerPresentationJson: JSON.stringify({ version: 1, trigger }),
    recordJson: JSON.stringify({ ...record, isEnabled: switches.isEnabled }),
    createdAtMs: BigInt(createdAt),
    runAsUserId: identity.userId,
    runAsDisplayName: identity.firstName,
    runAsIsViewer: true,
    viewerCanSetForTeam: true,
    viewerPermissions: { allowedActions: [Action.OPEN, Action.TOGGLE] },
  };
}

function switched(context: HandlerContext, named: { agentId: string; automationId: string }, change: object) {
  if (named.automationId !== AUTOMATION_ID) throw new Refused('not-found', 'There is no such routine.');
  Object.assign(switchesOf(context, named.agentId), change);
  return { routine: routineOf(context, named.agentId) };
}

/** Each Bot on the server has one routine, which never runs. */
export const routineMethods = [
  backendMethods('OrvoBotService', TasksAndAutomationsMethods, {
    listOrvoBotAgentRoutines({ agentId }, context) {
      const bot = callerOf(context).bots.require(agentId);
      if (bot.runsOn !== 'server') throw new Refused('conflict', 'The box keeps this Bot’s routines.');
      return { routines: [routineOf(context, agentId)], routinePolicy: routinePolicyOf(bot) };
    },
    setOrvoBotAgentRoutineEnabled: (request, context) =>
      switched(context, request, { isEnabled: request.isEnabled }),
    setOrvoBotAgentRoutineForTeam: (request, context) =>
      switched(context, request, { isTeamRoutine: request.forTeam }),
  }),
  backendMethods('OrvoBotService', AgentsMethods, {
    setOrvoBotAgentAllowCollaboratorAutomationCreation({ id, allow }, context) {
      const { bots } = callerOf(context);
      bots.edit(id, { allowsCollaboratorRoutines: allow });
      return { routinePolicy: routinePolicyOf(bots.require(id)) };
    },
  }),
];
