import type { CardMode } from '../cardKind.ts';
import { NO_RECEIPTS, type ReceiptsIndex } from '../order-outcomes/receipts.ts';

/** What cards depend on beyond their own entry. Estimates and views both read it, so they can't disagree. */
export interface CardFacts {
  supersededCards: ReadonlySet<string>;
  /** Entries with cards that answer another person's prompt: those are not the viewer's to book or follow up. */
  othersEntryIds: ReadonlySet<string>;
  receipts: ReceiptsIndex;
}

export const NO_CARD_FACTS: CardFacts = {
  supersededCards: new Set(),
  othersEntryIds: new Set(),
  receipts: NO_RECEIPTS,
};

export const cardKeyOf = (entryId: string, cardIndex: number) => `${cardIndex}:${entryId}`;

export const isCardSuperseded = (facts: CardFacts, entryId: string, cardIndex: number): boolean =>
  facts.supersededCards.has(cardKeyOf(entryId, cardIndex));

export function cardModeOf(facts: CardFacts, entryId: string, canAnswer: boolean): CardMode {
  if (facts.othersEntryIds.has(entryId)) return 'inert';
  return canAnswer ? 'ask' : 'view';
}
