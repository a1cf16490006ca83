import { combineLifecycles } from '../lifecycle.ts';
import { createSharedValue } from '../persistence/sharedValue.ts';
import { type AgentTasksDeps, createAgentTaskLists } from './agentTasks.ts';
import { createKnownThreads } from './knownThreads.ts';
import { createThreadOpener, type OpenThreadDeps } from './openThread.ts';
import { createPinnedThreadsStore } from './pinnedThreads.ts';
import { createShownThreadIds } from './shownThreadIds.ts';
import { createTaskSubmissions, type TaskSubmissionsDeps } from './taskSubmissions.ts';
import { createThreadArchive } from './threadArchive.ts';

export type ThreadStoresDeps = Parameters<typeof createPinnedThreadsStore>[0] &
  Omit<AgentTasksDeps, 'onShown'> &
  Omit<OpenThreadDeps, 'lists'> &
  Omit<TaskSubmissionsDeps, 'tasksByAgent'>;

export type ThreadStores = ReturnType<typeof createThreadStores>['members'];

/** All that is kept of threads, put together. */
export function createThreadStores(deps: ThreadStoresDeps) {
  const pins = createPinnedThreadsStore(deps);
  const known = createKnownThreads();
  const { tasksByAgent, seenTaskSnapshots } = known;
  const lists = createAgentTaskLists({
    ...deps,
    onShown(agentId, tasks) {
      pins.note(agentId, tasks);
      known.note(agentId, tasks);
      archive.noteListed(agentId, tasks);
    },
  });
  const opener = createThreadOpener({ ...deps, lists });
  const archive = createThreadArchive({
    registry: deps.registry,
    taskNow: ({ agentId, taskId }) => lists.tasksNow(agentId).find(({ id }) => id === taskId),
    markDone: opener.markDone,
  });
  const taskSubmissions = createTaskSubmissions({ ...deps, tasksByAgent });
  const taskAddressee = createSharedValue<string | null>({
    registry: deps.registry,
    slice: 'task-addressee',
    initial: null,
    parse: (stored) => (typeof stored === 'string' ? stored : undefined),
  });
  return {
    members: {
      agentTasks: {
        ...lists,
        ...opener,
        archive: archive.archive,
        archiveMarks: archive.archiveMarks,
        ...createShownThreadIds(),
        tasksByAgent,
        seenTaskSnapshots,
      },
      pinnedThreads: pins.snapshots,
      taskSubmissions,
      /** The Bot for which a new task is being written. */
      taskAddressee,
    },
    lifecycle: combineLifecycles(pins, lists, known, opener, archive, taskSubmissions, taskAddressee),
  };
}
