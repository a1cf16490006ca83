import { useState } from 'react';
import type { ReviewItem } from '../../../../contracts/host/botReview.ts';
import { createCell } from '../../../../foundation/resources/cell.ts';
import type {
  ReviewBatchResult,
  ReviewDecision,
  ReviewFailure,
} from '../../../client/directory/botReview.ts';
import { useBotReviewDecisions } from '../../../client/directory/useBotReviewDecisions.ts';
import { captureError } from '../../../platform/errorReports.ts';
import { useStore } from '../../../platform/stores/useStoreSelector.ts';

export type ReviewOutcome = 'busy' | 'failed' | 'decided';

/**
 * The outcomes of the decisions made in one view. Each holds a copy of its item, which keeps the card up while the
 * decision is being sent.
 */
export function createReviewOutcomes(
  decideAll: (itemIds: string[], decision: ReviewDecision) => Promise<ReviewBatchResult>,
) {
  const sent = createCell<ReadonlyMap<string, { item: ReviewItem; outcome: ReviewOutcome }>>(new Map());
  const mark = (items: readonly ReviewItem[], outcomeOf: (itemId: string) => ReviewOutcome | null) => {
    const next = new Map(sent.get());
    for (const item of items) {
      const outcome = outcomeOf(item.itemId);
      if (outcome) next.set(item.itemId, { item, outcome });
      else next.delete(item.itemId);
    }
    sent.set(next);
  };
  const outcomeOf = ({ itemId }: ReviewItem) => sent.get().get(itemId)?.outcome;

  async function decide(group: readonly ReviewItem[], decision: ReviewDecision): Promise<ReviewFailure[]> {
    if (group.some((item) => outcomeOf(item) === 'busy')) return [];
    const items = group.filter((item) => outcomeOf(item) !== 'decided');
    mark(items, () => 'busy');
    const { failures, unsentItemIds } = await decideAll(
      items.map(({ itemId }) => itemId),
      decision,
    );
    for (const { error } of failures) captureError(error, { area: 'team-bot-learnings' });
    mark(items, (itemId) => {
      if (unsentItemIds.includes(itemId)) return null;
      return failures.some((failure) => failure.itemId === itemId) ? 'failed' : 'decided';
    });
    return failures;
  }
  return { sent, decide };
}

export function useReviewOutcomes(agentId: string) {
  const { decideAll } = useBotReviewDecisions(agentId);
  const [{ sent, decide }] = useState(() => createReviewOutcomes(decideAll));
  return { sent: useStore(sent), decide };
}
