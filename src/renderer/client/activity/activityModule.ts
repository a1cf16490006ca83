import { withServiceTime } from '../../platform/timing/serviceClock.ts';
import type { ClientModule, ModuleDeps } from '../clientModule.ts';
import { combineLifecycles } from '../lifecycle.ts';
import type { RootPorts } from '../rootPorts.ts';
import { createAutomationsStore } from './automations.ts';
import { createThreadStores, type ThreadStores, type ThreadStoresDeps } from './threadStores.ts';
import { createAsyncTasksStore, createSubagentsStore } from './subagents.ts';
import { createAutomationsBySlot } from './teamBotAutomations.ts';

export interface ActivityMembers extends ThreadStores {
  automations: ReturnType<typeof createAutomationsStore>;
  teamBotAutomations: ReturnType<typeof createAutomationsBySlot>;
  subagents: ReturnType<typeof createSubagentsStore>;
  asyncTasks: ReturnType<typeof createAsyncTasksStore>;
}

/** What Bots do besides chatting. */
export function createActivityModule(
  deps: ModuleDeps &
    Pick<ThreadStoresDeps, 'selection' | 'roster' | 'tasksView' | 'onSendResolved' | 'onSendUndelivered'>,
): ClientModule<ActivityMembers, Pick<RootPorts, 'sourceEvents' | 'noteAgentChanged' | 'noteServerResync'>> {
  const threads = createThreadStores(deps);
  const automations = createAutomationsStore(deps);
  const teamBotAutomations = createAutomationsBySlot(deps);
  const subagents = createSubagentsStore({ source: deps.source, clock: withServiceTime(deps.clock) });
  const asyncTasks = createAsyncTasksStore(deps);
  return {
    members: { ...threads.members, automations, teamBotAutomations, subagents, asyncTasks },
    ports: {
      noteAgentChanged: teamBotAutomations.noteAutomationsChanged,
      noteServerResync() {
        for (const store of [automations, teamBotAutomations, threads.members.agentTasks])
          store.noteReconnect();
      },
      sourceEvents: {
        'agent-tasks-changed': ({ agentId }) => threads.members.agentTasks.noteTasksChanged(agentId),
        'turn-failed': threads.members.taskSubmissions.noteTurnFailure,
        'automations-changed'({ agentId }) {
          automations.noteAutomationsChanged(agentId);
          teamBotAutomations.noteAutomationsChanged(agentId);
        },
        subagents(event) {
          subagents.ingestSubagentsEvent(event);
          asyncTasks.refreshWatched();
        },
        'agents-automation': ({ agentId }) => automations.noteAutomationsChanged(agentId),
      },
    },
    lifecycle: combineLifecycles(threads.lifecycle, automations, teamBotAutomations, subagents, asyncTasks),
  };
}
