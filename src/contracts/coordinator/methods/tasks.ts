import type { AgentTaskListItem } from '../../../foundation/model/bots/agentTaskList.ts';
import { agentId, flag, nonEmptyText } from '../../../foundation/validate/namedValidators.ts';
import { forPerson, inBackground, setting } from '../methodDeclaration.ts';
import type { ReplySchema } from '../replySchema.ts';

export interface AgentTaskLists {
  tasks: AgentTaskListItem[];
  /** Threads that the Bot's routines began. */
  automationTasks: AgentTaskListItem[];
}

const tasks: ReplySchema = {
  type: 'array',
  items: {
    type: 'object',
    required: ['id', 'name', 'status', 'updatedAtMs'],
    properties: {
      id: { type: 'string' },
      name: { type: 'string' },
      status: { type: 'string' },
      updatedAtMs: { type: 'number' },
    },
  },
};
const lists: ReplySchema = {
  type: 'object',
  required: ['tasks', 'automationTasks'],
  properties: { tasks, automationTasks: tasks },
};

const thread = { agentId, taskId: nonEmptyText };
/** Answers with the Bot's threads as they are then. */
const change = forPerson<AgentTaskListItem[]>({ ...setting, reply: tasks });

/** `subagentsIn` and `asyncTasksIn` read the answers. */
const backgroundWork = { reply: { type: 'array' } } as const;

export const taskMethods = {
  getSubagents: forPerson<unknown[]>(backgroundWork).args({ id: agentId }),
  getAsyncTasks: forPerson<unknown[]>({ ...backgroundWork, servedBy: 'box' }).args({ id: agentId }),
  getAgentTasks: forPerson<AgentTaskLists>({ reply: lists }).args({ agentId }),
  markAgentTaskDone: change.args(thread),
  markAgentTaskRead: change.args({ ...thread, entryId: nonEmptyText }),
  setAgentTaskPinned: change.args({ ...thread, isPinned: flag }),
  getAgentTodos: inBackground().anyRecord,
  dismissAgentSuggestions: forPerson().anyRecord,
};
