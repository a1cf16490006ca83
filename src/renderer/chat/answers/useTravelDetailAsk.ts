import { type OptionalAgentId, useLocalAnswer, useSessionScopedKey } from './useLocalAnswer.ts';

export interface TravelDetailPlace {
  agentId: OptionalAgentId;
  family: string;
  /** Key of the item whose details are open. */
  shownKey: string;
}

/** What was noted when the Bot was asked about an item. */
export function useTravelDetailAsk({ agentId, family, shownKey }: TravelDetailPlace) {
  const key = useSessionScopedKey(agentId, family, shownKey);
  const { value: shown, record } = useLocalAnswer('travel-detail-ask', agentId, key);
  return { shown, record };
}
