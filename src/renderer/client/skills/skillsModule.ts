import type { ClientModule, ModuleDeps } from '../clientModule.ts';
import { combineLifecycles } from '../lifecycle.ts';
import type { RootPorts } from '../rootPorts.ts';
import { isServerHosted } from '../roster/agentRow.ts';
import type { RosterMembers } from '../roster/rosterModule.ts';
import { createWorkflowsStore } from './workflows.ts';

export interface SkillsMembers {
  workflows: ReturnType<typeof createWorkflowsStore>;
}

export function createSkillsModule(
  deps: ModuleDeps & Pick<RosterMembers, 'roster'>,
): ClientModule<SkillsMembers, Pick<RootPorts, 'sourceEvents'>> {
  const workflows = createWorkflowsStore({
    ...deps,
    isServerRouted: (agentId) => isServerHosted(deps.roster.snapshots.get().agentsById.get(agentId)),
  });
  return {
    members: { workflows },
    ports: {
      sourceEvents: {
        'agent-workflows': (event) => workflows.ingestWorkflows(event.agentId, event.workflows),
        'bot-skills-changed': workflows.noteBotSkillsChanged,
      },
    },
    lifecycle: combineLifecycles(workflows),
  };
}
