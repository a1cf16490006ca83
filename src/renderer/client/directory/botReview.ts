import type { ReviewItem } from '../../../contracts/host/botReview.ts';
import type { ArgsOf } from '../../../contracts/host/mainEdge.ts';
import type { ModuleDeps } from '../clientModule.ts';
import { combineLifecycles } from '../lifecycle.ts';
import { createKeyedResource } from '../reads/keyedResource.ts';
import { withLostWriteCheck } from '../reads/withLostWriteCheck.ts';

export type ReviewDecision = ArgsOf<'resolveBotReviewItem'>['decision'];

export interface ReviewFailure {
  itemId: string;
  error: unknown;
  /** Another manager has decided otherwise before, so nothing waits any more. */
  isOvertaken?: boolean;
}

export interface ReviewBatchResult {
  failures: ReviewFailure[];
  /** Left over when the account changed. */
  unsentItemIds: string[];
}

const MOST_ITEMS = 100;
const STATUS_AFTER = { approve: 'approved', reject: 'rejected' } as const;

/** What a team Bot wants to keep and its owner decides on, and what it has kept. */
export function createBotReviewStore({ desktop, session, clock }: ModuleDeps) {
  const listOf = (agentId: string, statuses: ReviewItem['status'][]) =>
    desktop.listBotReviewItems({ agentId, statuses, limit: MOST_ITEMS });
  /** Waiting items are asked for separately, or a long history could take all the places. */
  async function readItems(agentId: string): Promise<ReviewItem[]> {
    const [waiting, decided] = await Promise.all([
      listOf(agentId, ['pending']),
      listOf(agentId, ['approved', 'rejected']),
    ]);
    // An item that is decided just then is in both lists.
    return [...new Map([...waiting, ...decided].map((item) => [item.itemId, item])).values()];
  }
  const items = createKeyedResource({
    name: 'listBotReviewItems',
    read: readItems,
    lifetime: 'revalidate',
    clock,
  });
  const memories = createKeyedResource({
    name: 'getBotSharedMemories',
    read: (agentId) => desktop.getBotSharedMemories({ agentId }),
    lifetime: 'revalidate',
    clock,
  });
  /**
   * One read for all failures: offline, each would take its time. Another manager may also have decided the same
   * before.
   */
  async function withoutDecided(
    agentId: string,
    failures: ReviewFailure[],
    decision: ReviewDecision,
    account: AbortSignal,
  ) {
    const [first] = failures;
    if (!first) return failures;
    const listed = await withLostWriteCheck<ReviewItem[]>(
      Promise.reject(first.error),
      () => readItems(agentId),
      () => true,
      account,
    ).catch(() => []);
    return failures.flatMap((failure) => {
      const status = listed.find(({ itemId }) => itemId === failure.itemId)?.status ?? 'pending';
      if (status === STATUS_AFTER[decision]) return [];
      return [{ ...failure, isOvertaken: status !== 'pending' }];
    });
  }
  function refresh(agentId: string) {
    items.refresh(agentId);
    memories.refresh(agentId);
  }

  /** One after the other, past failures, and only for as long as the account stays. */
  async function decideAll(
    agentId: string,
    itemIds: readonly string[],
    decision: ReviewDecision,
  ): Promise<ReviewBatchResult> {
    const account = session.accountScope();
    const failures: ReviewFailure[] = [];
    for (const [index, itemId] of itemIds.entries()) {
      if (account.aborted) return { failures, unsentItemIds: itemIds.slice(index) };
      await desktop
        .resolveBotReviewItem({ agentId, itemId, decision })
        .catch((error: unknown) => failures.push({ itemId, error }));
    }
    const undecided = await withoutDecided(agentId, failures, decision, account);
    if (!account.aborted) refresh(agentId);
    return { failures: undecided, unsentItemIds: [] };
  }

  return {
    ...combineLifecycles(items, memories),
    itemsFor: items.snapshotsFor,
    memoriesFor: memories.snapshotsFor,
    refresh,
    refreshMemories: memories.refresh,
    async decide(agentId: string, itemId: string, decision: ReviewDecision): Promise<void> {
      const [failed] = (await decideAll(agentId, [itemId], decision)).failures;
      if (failed) throw failed.error;
    },
    decideAll,
  };
}
