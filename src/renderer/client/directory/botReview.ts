import type { ArgsOf } from '../../../contracts/host/mainEdge.ts';
import type { ModuleDeps } from '../clientModule.ts';
import { combineLifecycles } from '../lifecycle.ts';
import { createKeyedResource } from '../reads/keyedResource.ts';

export type ReviewDecision = ArgsOf<'resolveBotReviewItem'>['decision'];

export interface ReviewBatchResult {
  failures: { itemId: string; error: unknown }[];
  /** Left over when the account changed. */
  unsentItemIds: string[];
}

const MOST_ITEMS = 100;

/** What a team Bot wants to keep and its owner decides on, and what it has kept. */
export function createBotReviewStore({ desktop, session, clock }: ModuleDeps) {
  const items = createKeyedResource({
    name: 'listBotReviewItems',
    read: (agentId) =>
      desktop.listBotReviewItems({
        agentId,
        statuses: ['pending', 'approved', 'rejected'],
        limit: MOST_ITEMS,
      }),
    lifetime: 'revalidate',
    clock,
  });
  const memories = createKeyedResource({
    name: 'getBotSharedMemories',
    read: (agentId) => desktop.getBotSharedMemories({ agentId }),
    lifetime: 'revalidate',
    clock,
  });
  function refresh(agentId: string) {
    items.refresh(agentId);
    memories.refresh(agentId);
  }

  return {
    ...combineLifecycles(items, memories),
    itemsFor: items.snapshotsFor,
    memoriesFor: memories.snapshotsFor,
    refresh,
    refreshMemories: memories.refresh,
    decide: (agentId: string, itemId: string, decision: ReviewDecision) =>
      desktop.resolveBotReviewItem({ agentId, itemId, decision }).finally(() => refresh(agentId)),
    /** One after the other, past failures, and only for as long as the account stays. */
    async decideAll(
      agentId: string,
      itemIds: readonly string[],
      decision: ReviewDecision,
    ): Promise<ReviewBatchResult> {
      const account = session.accountScope();
      const failures: ReviewBatchResult['failures'] = [];
      for (const [index, itemId] of itemIds.entries()) {
        if (account.aborted) return { failures, unsentItemIds: itemIds.slice(index) };
        await desktop
          .resolveBotReviewItem({ agentId, itemId, decision })
          .catch((error: unknown) => failures.push({ itemId, error }));
      }
      if (!account.aborted) refresh(agentId);
      return { failures, unsentItemIds: [] };
    },
  };
}
