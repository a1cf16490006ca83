import type { ModuleDeps } from '../clientModule.ts';
import { combineLifecycles } from '../lifecycle.ts';
import { createKeyedResource } from '../reads/keyedResource.ts';

/** What a Bot remembers of this user alone, and the way from there into the team's memory. */
export function createBotMemoriesStore({ desktop, clock }: ModuleDeps) {
  const byBot = createKeyedResource({
    name: 'listOrvoBotUserBotMemories',
    read: async (agentId) => (await desktop.listOrvoBotUserBotMemories({ agentId })).memories,
    lifetime: 'revalidate',
    clock,
  });
  return {
    ...combineLifecycles(byBot),
    userBotMemoriesFor: byBot.snapshotsFor,
    refresh: byBot.refresh,
    async promoteToTeam(agentId: string, factIds: string[]) {
      try {
        return await desktop.promoteOrvoBotMemoriesToTeam({ agentId, factIds });
      } catch (error) {
        byBot.refresh(agentId);
        throw error;
      }
    },
  };
}
