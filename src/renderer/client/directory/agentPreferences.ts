import type { ArgsOf } from '../../../contracts/host/mainEdge.ts';
import { shownValue } from '../../../foundation/resources/readState.ts';
import type { ModuleDeps } from '../clientModule.ts';
import { combineLifecycles } from '../lifecycle.ts';
import { createHostResource, refreshIfRead } from '../reads/hostReads.ts';
import { createKeyedResource } from '../reads/keyedResource.ts';
import { createSerialQueue } from '../serialQueue.ts';

/** The model that a Bot runs on, for each layer of its work, and the models there are. */
export function createAgentPreferencesStore(deps: ModuleDeps) {
  const { desktop, session, clock } = deps;
  const byAgentId = createKeyedResource({
    name: 'getOrvoBotAgentPreference',
    read: (agentId) => desktop.getOrvoBotAgentPreference({ agentId }),
    lifetime: 'revalidate',
    clock,
  });
  const options = createHostResource(deps, {
    domain: 'directory',
    operation: 'getOrvoBotAgentPreferenceOptions',
    read: () => desktop.getOrvoBotAgentPreferenceOptions(),
    onObserved: () => void options.load(),
  });
  const writes = createSerialQueue('agent-preferences');

  return {
    ...combineLifecycles(byAgentId, options, { noteReconnect: () => refreshIfRead(options) }),
    snapshotsFor: byAgentId.snapshotsFor,
    refresh: byAgentId.refresh,
    options: options.snapshots,
    loadOptions: options.load,
    async write(change: ArgsOf<'setOrvoBotAgentPreference'>): Promise<void> {
      const scope = session.accountScope();
      const { agentId, layer, preference } = change;
      const written = await writes.enqueue(async () => {
        // The next account may not even have this Bot.
        scope.throwIfAborted();
        await desktop.setOrvoBotAgentPreference(change);
      });
      if (!written.ok) throw written.error;
      if (scope.aborted) return;
      const shown = shownValue(byAgentId.snapshotsFor(agentId).get());
      if (shown) byAgentId.replace(agentId, { ...shown, [layer]: preference });
      else await byAgentId.reread(agentId);
    },
  };
}

export type AgentPreferencesStore = ReturnType<typeof createAgentPreferencesStore>;
