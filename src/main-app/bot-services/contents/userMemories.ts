import type { MemoryFact, MemoryPromotion } from '../../../contracts/host/botMemories.ts';
import type { ArgsOf } from '../../../contracts/host/mainEdge.ts';
import {
  MemoriesAndFilesMethods,
  type OrvoBotMemoryFact,
} from '../../../proto/duzaziru/v1/memories_and_files_pb.js';
import { serviceOf } from '../../../proto/serviceOf.ts';
import { type BotClientDeps, botClient } from '../clients/botClient.ts';

const MemoriesService = serviceOf('duzaziru.v1.OrvoBotService', MemoriesAndFilesMethods);

export const factOf = ({ factId, text, learnedAtMs }: Omit<OrvoBotMemoryFact, '$typeName'>): MemoryFact => ({
  factId,
  text,
  learnedAtMs: Number(learnedAtMs),
});

/** What a Bot remembers of this user alone. */
export function createUserMemoriesClient(deps: BotClientDeps) {
  const { service, callOptions } = botClient(MemoriesService, deps);
  return {
    list: async ({ agentId }: ArgsOf<'listOrvoBotUserBotMemories'>) => ({
      memories: (await service().listOrvoBotUserBotMemories({ agentId }, callOptions)).memories.map(factOf),
    }),
    async promote(request: ArgsOf<'promoteOrvoBotMemoriesToTeam'>): Promise<MemoryPromotion> {
      const { created, alreadyInTeam, keptPrivateCount } = await service().promoteOrvoBotMemoriesToTeam(
        request,
        callOptions,
      );
      return { created: created.map(factOf), alreadyInTeam: alreadyInTeam.map(factOf), keptPrivateCount };
    },
  };
}
