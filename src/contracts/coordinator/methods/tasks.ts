import { forPerson, inBackground } from '../methodDeclaration.ts';

export const taskMethods = {
  getSubagents: forPerson().anyRecord,
  getAsyncTasks: forPerson().anyRecord,
  getAgentTasks: forPerson().anyRecord,
  markAgentTaskDone: forPerson().anyRecord,
  markAgentTaskRead: forPerson().anyRecord,
  setAgentTaskPinned: forPerson().anyRecord,
  getAgentTodos: inBackground().anyRecord,
  dismissAgentSuggestions: forPerson().anyRecord,
};
