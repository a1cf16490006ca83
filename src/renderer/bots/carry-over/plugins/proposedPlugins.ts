import { createCell } from '../../../../foundation/resources/cell.ts';

/** The same plugins may be proposed by several cards of a Bot's chat. */
const registered = createCell<ReadonlyMap<symbol, { agentId: string; pluginIds: readonly string[] }>>(
  new Map(),
  {
    name: 'carry-over.proposed-plugins',
  },
);

/** Notes which plugins a card proposes for a Bot. Returns a function that takes that back. */
export function registerProposedPlugins(agentId: string, pluginIds: readonly string[]): () => void {
  const card = Symbol(agentId);
  registered.update((all) => new Map(all).set(card, { agentId, pluginIds }));
  return () => registered.update((all) => new Map(all.entries().filter(([key]) => key !== card)));
}

export const proposedPluginsOf = (agentId: string): ReadonlySet<string> =>
  new Set([...registered.get().values()].flatMap((one) => (one.agentId === agentId ? one.pluginIds : [])));
