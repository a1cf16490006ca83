import type { AgentTaskLists } from '../../../contracts/coordinator/methods/tasks.ts';
import type { Clock } from '../../../foundation/clock.ts';
import { shownValue } from '../../../foundation/resources/readState.ts';
import { createStaleGuard } from '../../../foundation/tasks/staleGuard.ts';
import { createKeyedTaskQueue } from '../../../foundation/tasks/taskQueue.ts';
import { createKeyedResource } from '../reads/keyedResource.ts';
import type { CoordinatorSource } from '../transport/source.ts';
import { allTasksOf } from './knownThreads.ts';
import { type AgentTask, type ThreadRef, threadKeyOf } from './threadMarks.ts';

export interface AgentTasksDeps {
  source: Pick<
    CoordinatorSource,
    'getAgentTasks' | 'markAgentTaskDone' | 'markAgentTaskRead' | 'setAgentTaskPinned'
  >;
  clock: Clock;
  /** Told of all threads of a Bot, each time that they may have changed. */
  onShown(agentId: string, tasks: readonly AgentTask[]): void;
}

interface Press extends ThreadRef {
  kind: 'done' | 'read' | 'pin';
  change(task: AgentTask): AgentTask;
}

/** The answer to a press lacks the threads of routines, and may lack those that are done. */
function withUnanswered(
  answered: AgentTask[],
  { taskId, change }: Press,
  before: AgentTaskLists = { tasks: [], automationTasks: [] },
): AgentTaskLists {
  const pressed = (task: AgentTask) => (task.id === taskId ? change(task) : task);
  const answeredIds = new Set(answered.map(({ id }) => id));
  const done = before.tasks
    .map(pressed)
    .filter(({ id, status }) => status === 'done' && !answeredIds.has(id));
  return { tasks: [...answered, ...done], automationTasks: before.automationTasks.map(pressed) };
}

/**
 * The threads of each Bot. What is shown is the last list that the Bot gave, with the presses that are still on
 * their way laid over it. So a failed press undoes only itself, and a later one of its kind always wins.
 */
export function createAgentTaskLists({ source, clock, onShown }: AgentTasksDeps) {
  const confirmed = new Map<string, AgentTaskLists>();
  /** Stamp of the call whose answer is the confirmed list. The answer of an earlier call is out of date. */
  const confirmedStamps = new Map<string, number>();
  const presses = new Set<Press>();
  /** Presses of one kind on a thread go out in turn, so that the last one is the one that holds. */
  const turns = createKeyedTaskQueue();
  const resets = createStaleGuard();
  let lastStamp = 0;

  function confirm(agentId: string, stamp: number, known: AgentTaskLists): void {
    if (stamp < (confirmedStamps.get(agentId) ?? 0)) return;
    confirmedStamps.set(agentId, stamp);
    confirmed.set(agentId, known);
  }
  function shown(agentId: string, known: AgentTaskLists): AgentTaskLists {
    const pressed = (task: AgentTask) =>
      [...presses].reduce(
        (now, press) => (press.agentId === agentId && press.taskId === task.id ? press.change(now) : now),
        task,
      );
    const next = { tasks: known.tasks.map(pressed), automationTasks: known.automationTasks.map(pressed) };
    onShown(agentId, allTasksOf(next));
    return next;
  }
  const lists = createKeyedResource<AgentTaskLists>({
    name: 'agent-tasks',
    lifetime: 'revalidate',
    clock,
    // The sidebar reads these unasked.
    async read(agentId, signal, demand) {
      const stamp = ++lastStamp;
      const wasReset = resets.watch();
      const known = await source.getAgentTasks({ agentId }, { signal, demand });
      if (wasReset()) return known;
      confirm(agentId, stamp, known);
      return shown(agentId, confirmed.get(agentId) ?? known);
    },
  });
  function publish(agentId: string): void {
    const known = confirmed.get(agentId);
    if (known) lists.replace(agentId, shown(agentId, known));
  }
  async function send(press: Press, call: () => Promise<AgentTask[]>): Promise<void> {
    const { agentId } = press;
    const wasReset = resets.watch();
    for (const earlier of presses)
      if (earlier.kind === press.kind && threadKeyOf(earlier) === threadKeyOf(press)) presses.delete(earlier);
    presses.add(press);
    publish(agentId);
    try {
      await turns.run(`${press.kind} ${threadKeyOf(press)}`, async () => {
        if (wasReset()) return;
        const stamp = ++lastStamp;
        const tasks = await call();
        if (!wasReset()) confirm(agentId, stamp, withUnanswered(tasks, press, confirmed.get(agentId)));
      });
    } finally {
      presses.delete(press);
      if (!wasReset()) {
        publish(agentId);
        lists.refresh(agentId);
      }
    }
  }

  return {
    snapshotsFor: lists.snapshotsFor,
    refresh: lists.refresh,
    reread: lists.reread,
    /** Wakes the box if it has to. */
    retry: lists.retry,
    tasksNow: (agentId: string): AgentTask[] => allTasksOf(shownValue(lists.snapshotsFor(agentId).get())),
    noteTasksChanged(agentId: string): void {
      if (lists.snapshotsFor(agentId).get().status !== 'loading' || confirmed.has(agentId))
        lists.refresh(agentId);
    },
    markDone: (thread: ThreadRef) =>
      send({ ...thread, kind: 'done', change: (task) => ({ ...task, status: 'done' }) }, () =>
        source.markAgentTaskDone(thread),
      ),
    markRead: ({ entryId, ...thread }: ThreadRef & { entryId: string }) =>
      send({ ...thread, kind: 'read', change: (task) => task }, () =>
        source.markAgentTaskRead({ ...thread, entryId }),
      ),
    setPinned({ isPinned, ...thread }: ThreadRef & { isPinned: boolean }) {
      const nowMs = clock.now();
      const change = ({ pinnedAtMs = nowMs, ...task }: AgentTask) =>
        isPinned ? { ...task, pinnedAtMs } : task;
      return send({ ...thread, kind: 'pin', change }, () =>
        source.setAgentTaskPinned({ ...thread, isPinned }),
      );
    },
    watchSidebarThreads(agentIds: readonly string[]): () => void {
      const releases = agentIds.map(lists.watch);
      return () => {
        for (const release of releases) release();
      };
    },
    connect: lists.connect,
    noteReconnect: lists.noteReconnect,
    reset() {
      resets.invalidate();
      presses.clear();
      confirmed.clear();
      lists.reset();
    },
    dispose() {
      resets.invalidate();
      presses.clear();
      lists.dispose();
    },
  };
}
