/** Whether a hotel or car card's prices can no longer be relied on. */
export const arePricesStale = (
  { goodUntilMs }: { goodUntilMs: number },
  { isSuperseded, nowMs }: { isSuperseded: boolean; nowMs: number },
): boolean => isSuperseded || nowMs >= goodUntilMs;

/** A superseded card has its fresh prices further down already. */
export const offersRefresh = (
  card: { goodUntilMs: number },
  state: { isSuperseded: boolean; nowMs: number },
): boolean => !state.isSuperseded && arePricesStale(card, state);
