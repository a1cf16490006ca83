import type { ModuleDeps } from '../clientModule.ts';

/**
 * The checkouts that were begun on this computer, by Bot. A cart's lines don't name the one that holds them, so without
 * this nobody could free them after a restart, or from another window.
 */
export function createStartedCheckouts({ registry, session }: Pick<ModuleDeps, 'registry' | 'session'>) {
  const entries = registry.register('cart-checkouts');
  const slot = () => session.accountSlot.get();
  const prefixOf = (agentId: string) => `${agentId}/`;
  return {
    async idsOf(agentId: string): Promise<string[]> {
      const prefix = prefixOf(agentId);
      const keys = await entries.listSubKeys(slot());
      return keys.filter((key) => key.startsWith(prefix)).map((key) => key.slice(prefix.length));
    },
    note: (agentId: string, id: string) => entries.writeSub(slot(), prefixOf(agentId) + id, true),
    async forget(agentId: string, ids: readonly string[]): Promise<void> {
      await Promise.all(ids.map((id) => entries.removeSub(slot(), prefixOf(agentId) + id)));
    },
  };
}
