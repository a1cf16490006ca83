import { useNowMs } from '../../../platform/timing/useNowMs.ts';
import { useTravelCardActions } from '../actions/useTravelCardActions.ts';
import type { CardPosition } from '../cardKind.ts';
import { arePricesStale, offersRefresh } from './travelPrices.ts';

interface PricedCardProps {
  card: { goodUntilMs: number };
  at: CardPosition;
  isSuperseded: boolean;
}

/** Whether the card's prices still hold, and the way to ask for new ones. */
export function usePriceState({ card, at, isSuperseded }: PricedCardProps) {
  const state = { isSuperseded, nowMs: useNowMs() };
  const { ask } = useTravelCardActions(at.entryId);
  return { ask, isStale: arePricesStale(card, state), showsRefresh: offersRefresh(card, state) };
}
