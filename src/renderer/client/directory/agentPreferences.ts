import type { ArgsOf } from '../../../contracts/host/mainEdge.ts';
import { shownValue } from '../../../foundation/resources/readState.ts';
import { createTaskQueue } from '../../../foundation/tasks/taskQueue.ts';
import type { ModuleDeps } from '../clientModule.ts';
import { combineLifecycles } from '../lifecycle.ts';
import { createHostResource } from '../reads/hostReads.ts';
import { createKeyedResource } from '../reads/keyedResource.ts';

/** The model that each Bot runs on, and the models to choose from. */
export function createAgentPreferencesStore(deps: ModuleDeps) {
  const { desktop, session, clock } = deps;
  const byAgent = createKeyedResource({
    name: 'getOrvoBotAgentPreference',
    read: (agentId) => desktop.getOrvoBotAgentPreference({ agentId }),
    lifetime: 'revalidate',
    clock,
  });
  const options = createHostResource(deps, {
    domain: 'agent_preference',
    operation: 'getOrvoBotAgentPreferenceOptions',
    read: () => desktop.getOrvoBotAgentPreferenceOptions(),
    onObserved: (): void => void options.load(),
  });
  const writes = createTaskQueue();
  return {
    ...combineLifecycles(byAgent, options),
    snapshotsFor: byAgent.snapshotsFor,
    refresh: byAgent.refresh,
    options: options.snapshots,
    loadOptions: options.load,
    write(change: ArgsOf<'setOrvoBotAgentPreference'>): Promise<void> {
      const { agentId, layer, preference } = change;
      const account = session.accountScope();
      return writes.run(async () => {
        account.throwIfAborted();
        await desktop.setOrvoBotAgentPreference(change);
        if (account.aborted) return;
        const held = shownValue(byAgent.snapshotsFor(agentId).get());
        if (held) byAgent.replace(agentId, { ...held, [layer]: preference });
        else byAgent.refresh(agentId);
      });
    },
  };
}
