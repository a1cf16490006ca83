import { normalizeAgentListItem } from '../../../../foundation/model/bots/agentTaskList.ts';
import { DraftsAndApprovalsMethods } from '../../../../proto/duzaziru/v1/drafts_and_approvals_pb.js';
import { TasksAndAutomationsMethods } from '../../../../proto/duzaziru/v1/tasks_and_automations_pb.js';
import { serviceOf } from '../../../../proto/serviceOf.ts';
import { botClient } from '../../clients/botClient.ts';
import { refusedAction } from './actionFailure.ts';
import { checkedRequests } from './checkedRequests.ts';

const TasksService = serviceOf('duzaziru.v1.OrvoBotService', TasksAndAutomationsMethods);
const ThreadsService = serviceOf('duzaziru.v1.OrvoBotService', DraftsAndApprovalsMethods);

/** The threads of a Bot on the server. */
export const taskActions = checkedRequests({
  async getAgentTasks({ agentId }, { access }) {
    const { service, callOptions } = botClient(TasksService, { access });
    const listed = await service().listOrvoBotAgentTasks({ agentId, includeRecentlyDone: true }, callOptions);
    return {
      tasks: listed.tasks.map(normalizeAgentListItem),
      automationTasks: listed.automationTasks.map(normalizeAgentListItem),
    };
  },
  async markAgentTaskDone(thread, { access }) {
    const { service, callOptions } = botClient(TasksService, { access });
    return (await service().markOrvoBotAgentTaskDone(thread, callOptions)).tasks.map(normalizeAgentListItem);
  },
  async markAgentTaskRead(mark, { access }) {
    const { service, callOptions } = botClient(TasksService, { access });
    return (await service().markOrvoBotAgentTaskRead(mark, callOptions)).tasks.map(normalizeAgentListItem);
  },
  async setAgentTaskPinned({ isPinned, ...thread }, { access }) {
    const { service, callOptions } = botClient(TasksService, { access });
    const { tasks } = await service().setOrvoBotAgentTaskPinned({ ...thread, pinned: isPinned }, callOptions);
    return tasks.map(normalizeAgentListItem);
  },
  async createThreadFromMessage(message, { access }) {
    const { service, callOptions } = botClient(ThreadsService, { access });
    const { refusal } = await service().createOrvoBotThreadFromMessage(message, callOptions);
    if (refusal) throw refusedAction(refusal.message, refusal.failureCode || null);
    return null;
  },
});
