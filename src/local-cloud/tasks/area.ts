import { randomUUID } from 'node:crypto';
import type { Routine } from '../../contracts/coordinator/routine.ts';
import { normalizeAgentListItem } from '../../foundation/model/bots/agentTaskList.ts';
import { DraftsAndApprovalsMethods } from '../../proto/duzaziru/v1/drafts_and_approvals_pb.js';
import { TasksAndAutomationsMethods } from '../../proto/duzaziru/v1/tasks_and_automations_pb.js';
import { backendMethods, callerOf } from '../backend/methods.ts';
import { checkedCommands } from '../gateway/command.ts';
import type { CloudArea, CloudParts } from '../parts.ts';
import type { Script } from '../scripted-bot/turn.ts';
import type { CloudAccount } from '../world/accounts.ts';
import { routinesOf } from './routines.ts';
import { threadsOf } from './threads.ts';

const thread: Script = async (turn) => {
  threadsOf(turn.account, turn.prompt.agentId, turn.now()).start(turn.rest || 'A side matter', {
    isRead: false,
  });
  await turn.say('I have begun a thread for that.');
};

const routine: Script = async (turn) => {
  const trigger =
    turn.rest === 'webhook' ? { type: 'webhook' } : { type: 'cron', schedule: turn.rest || '0 9 * * *' };
  routinesOf(turn.account, turn.prompt.agentId, turn).add({
    id: randomUUID(),
    name: 'Check in',
    prompt: 'Ask how the day is going.',
    trigger,
  });
  await turn.say('The routine is set. You find it among my details.');
};

const onWire = (routines: Routine[]) => ({
  automations: routines.map((record) => ({ automationId: record.id, recordJson: JSON.stringify(record) })),
});

/** What Bots do beside their chat: threads and routines. */
export function taskArea({ clock, habits }: CloudParts): CloudArea {
  const threads = (account: CloudAccount, agentId: string) => threadsOf(account, agentId, clock.now());
  const routines = (account: CloudAccount, agentId: string) => routinesOf(account, agentId, clock);
  return {
    gates: { tamb_tasks: habits.newAccounts.bots === 'everyday' },
    scripts: { 'Threads and routines': { thread, routine } },
    commands: checkedCommands({
      getAgentTasks: ({ agentId }, { account }) => ({
        tasks: threads(account, agentId).list().map(normalizeAgentListItem),
        automationTasks: [],
      }),
      markAgentTaskDone: ({ agentId, taskId }, { account }) =>
        threads(account, agentId).markDone(taskId).map(normalizeAgentListItem),
      markAgentTaskRead: ({ agentId, taskId, entryId }, { account }) =>
        threads(account, agentId).markRead(taskId, entryId).map(normalizeAgentListItem),
      setAgentTaskPinned: ({ agentId, taskId, isPinned }, { account }) =>
        threads(account, agentId).setPinned(taskId, isPinned).map(normalizeAgentListItem),
      createThreadFromMessage({ agentId, entryId }, { account }) {
        threads(account, agentId).startFrom(entryId);
        return null;
      },
      getAgentAutomations: ({ id }, { account }) =>
        account.bots.find(id)?.runsOn === 'box' ? routines(account, id).list() : [],
      setAgentAutomationEnabled: ({ id, automationId, isEnabled }, { account }) =>
        routines(account, id).setEnabled(automationId, isEnabled),
      deleteAgentAutomation: ({ id, automationId }, { account }) =>
        routines(account, id).remove(automationId),
      runAgentAutomationNow({ id, automationId }, { account }) {
        routines(account, id).runNow(automationId);
        return null;
      },
      getAutomationWebhookCredential: ({ id, automationId }, { account }) =>
        routines(account, id).credential(automationId),
    }),
    methods: [
      backendMethods('OrvoBotService', TasksAndAutomationsMethods, {
        listOrvoBotAgentTasks: ({ agentId }, context) => ({
          tasks: threads(callerOf(context), agentId).list(),
        }),
        markOrvoBotAgentTaskDone: ({ agentId, taskId }, context) => ({
          tasks: threads(callerOf(context), agentId).markDone(taskId),
        }),
        markOrvoBotAgentTaskRead: ({ agentId, taskId, entryId }, context) => ({
          tasks: threads(callerOf(context), agentId).markRead(taskId, entryId),
        }),
        setOrvoBotAgentTaskPinned: ({ agentId, taskId, pinned }, context) => ({
          tasks: threads(callerOf(context), agentId).setPinned(taskId, pinned),
        }),
        listOrvoBotAgentAutomations: ({ agentId }, context) =>
          onWire(routines(callerOf(context), agentId).list()),
        setOrvoBotAgentAutomationEnabled: ({ agentId, automationId, isEnabled }, context) =>
          onWire(routines(callerOf(context), agentId).setEnabled(automationId, isEnabled)),
        deleteOrvoBotAgentAutomation: ({ agentId, automationId }, context) =>
          onWire(routines(callerOf(context), agentId).remove(automationId)),
        runOrvoBotAgentAutomationNow({ agentId, automationId }, context) {
          routines(callerOf(context), agentId).runNow(automationId);
          return {};
        },
      }),
      backendMethods('OrvoBotService', DraftsAndApprovalsMethods, {
        createOrvoBotThreadFromMessage({ agentId, entryId }, context) {
          threads(callerOf(context), agentId).startFrom(entryId);
          return {};
        },
      }),
    ],
  };
}
