import type { AgentTaskLists } from '../../../contracts/coordinator/methods/tasks.ts';
import { type CellView, createCell } from '../../../foundation/resources/cell.ts';
import { type AgentTask, threadKeyOf } from './threadMarks.ts';

export type TasksByAgent = ReadonlyMap<string, readonly AgentTask[]>;

/** How many threads are remembered after they have left their lists. */
const MOST_GONE = 200;

export const allTasksOf = (lists: AgentTaskLists | undefined): AgentTask[] =>
  lists ? [...lists.tasks, ...lists.automationTasks] : [];

/** The threads of all Bots that have been asked for them. Following these sends no request. */
export function createKnownThreads() {
  const byAgent = createCell<TasksByAgent>(new Map(), { name: 'tasks-by-agent' });
  const gone = createCell<ReadonlyMap<string, AgentTask>>(new Map(), { name: 'seen-tasks' });
  return {
    tasksByAgent: byAgent as CellView<TasksByAgent>,
    /** By thread key: the last record of a thread that is no longer listed, so that links to it keep their name. */
    seenTaskSnapshots: gone as CellView<ReadonlyMap<string, AgentTask>>,
    note(agentId: string, tasks: readonly AgentTask[]): void {
      const listedIds = new Set(tasks.map(({ id }) => id));
      const left = (byAgent.get().get(agentId) ?? [])
        .filter(({ id }) => !listedIds.has(id))
        .map((task) => [threadKeyOf({ agentId, taskId: task.id }), task] as const);
      if (left.length > 0) gone.set(new Map([...gone.get(), ...left].slice(-MOST_GONE)));
      byAgent.set(new Map(byAgent.get()).set(agentId, tasks));
    },
    reset() {
      byAgent.set(new Map());
      gone.set(new Map());
    },
  };
}
