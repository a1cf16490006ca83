import type { ClientModule, ModuleDeps } from '../clientModule.ts';
import { combineLifecycles } from '../lifecycle.ts';
import type { RootPorts } from '../rootPorts.ts';
import { createAgentTaskLists } from './agentTasks.ts';
import { createAutomationsStore } from './automations.ts';
import { createThreadOpener, type OpenThreadDeps } from './openThread.ts';
import { createPinnedThreadsStore, type PinnedThreadsStore } from './pinnedThreads.ts';

// LATER(skills): `workflows`. LATER(subagents): `subagents` and `asyncTasks`. LATER(task-board): `taskSubmissions`.
export interface ActivityMembers {
  agentTasks: ReturnType<typeof createAgentTaskLists> & ReturnType<typeof createThreadOpener>;
  pinnedThreads: PinnedThreadsStore['snapshots'];
  automations: ReturnType<typeof createAutomationsStore>;
}

/** What Bots do besides chatting. */
export function createActivityModule(
  deps: ModuleDeps & Pick<OpenThreadDeps, 'selection' | 'roster'>,
): ClientModule<ActivityMembers, Pick<RootPorts, 'sourceEvents'>> {
  const pins = createPinnedThreadsStore(deps);
  const lists = createAgentTaskLists({ ...deps, pins });
  const opener = createThreadOpener({ ...deps, lists });
  const automations = createAutomationsStore(deps);
  return {
    members: { agentTasks: { ...lists, ...opener }, pinnedThreads: pins.snapshots, automations },
    ports: {
      sourceEvents: {
        'agent-tasks-changed': ({ agentId }) => lists.noteTasksChanged(agentId),
        'automations-changed': ({ agentId }) => automations.noteAutomationsChanged(agentId),
        'agents-automation': ({ agentId }) => automations.noteAutomationsChanged(agentId),
      },
    },
    lifecycle: combineLifecycles(pins, lists, opener, automations),
  };
}
