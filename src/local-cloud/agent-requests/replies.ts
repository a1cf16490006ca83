import type { CardOutcome } from './settleCard.ts';

const refusal = { failureCode: 'card/stale', message: 'This card is no longer waiting for an answer.' };

/** Gateway and backend answer alike. */
export const accepted = (outcome: CardOutcome) =>
  outcome === 'closed' ? { accepted: false, refusal } : { accepted: true };

export const dispatched = (outcome: CardOutcome) =>
  outcome === 'closed' ? { dispatched: false, refusal } : { dispatched: true };
