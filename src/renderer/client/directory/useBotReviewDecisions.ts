import { useClient } from '../useClient.tsx';
import type { ReviewDecision } from './botReview.ts';

export function useBotReviewDecisions(agentId: string) {
  const { botReview } = useClient();
  return {
    decide: (itemId: string, decision: ReviewDecision) => botReview.decide(agentId, itemId, decision),
    decideAll: (itemIds: readonly string[], decision: ReviewDecision) =>
      botReview.decideAll(agentId, itemIds, decision),
  };
}
