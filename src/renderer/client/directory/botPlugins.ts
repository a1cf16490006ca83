import type { ArgsOf } from '../../../contracts/host/mainEdge.ts';
import type { ModuleDeps } from '../clientModule.ts';
import { combineLifecycles } from '../lifecycle.ts';
import { createKeyedResource } from '../reads/keyedResource.ts';

/** The plugins that are linked to a Bot on the server. */
export function createBotPluginsStore({ desktop, clock }: ModuleDeps) {
  const byBot = createKeyedResource({
    name: 'getOrvoBotAgentPlugins',
    read: (agentId) => desktop.getOrvoBotAgentPlugins({ agentId }),
    lifetime: 'revalidate',
    clock,
  });
  return {
    ...combineLifecycles(byBot),
    snapshotsFor: byBot.snapshotsFor,
    refresh: byBot.refresh,
    reread: byBot.reread,
    /** Replaces the whole list. */
    setPlugins: (agentId: string, plugins: ArgsOf<'setOrvoBotAgentPlugins'>['plugins']) =>
      desktop.setOrvoBotAgentPlugins({ agentId, plugins }).finally(() => byBot.reread(agentId)),
  };
}
