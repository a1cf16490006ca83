import { useMemo, useState } from 'react';
import { cardListOf } from '../../../../card-formats/entryCards.ts';
import { offersOn } from '../../../../card-formats/flights/offersOn.ts';
import type { ResultCard } from '../../../../card-formats/resultCard.ts';
import type { TranscriptEntry } from '../../../../card-formats/transcriptEntry.ts';
import type { SocialView } from '../../../../card-formats/zell/zell.ts';
import { useSteadyEntries } from '../../plane/models/useSteadyEntries.ts';
import { isOwnEntry, type MessageAuthorAttribution } from '../../rows/authorship.ts';
import { roleClassOf } from '../../rows/entryTraits.ts';
import { partsOfKind } from '../cardKinds.ts';
import { matchesFlights } from '../flights/flightFacts.ts';
import { type ReceiptsIndex, receiptsIndexOf } from '../order-outcomes/receipts.ts';
import { isDraftReplaced } from '../zell/conversation.ts';
import { type CardFacts, cardKeyOf, NO_CARD_FACTS } from './cardFacts.ts';

const bookedFlightsOf = ({ byEntry }: ReceiptsIndex, entryId: string) =>
  (byEntry.get(entryId) ?? []).flatMap(({ order, purchase }) =>
    purchase.outcome === 'placed' && order.flights?.length ? [order.flights] : [],
  );

const isEqual = (a: ReadonlySet<string>, b: ReadonlySet<string>) => a.size === b.size && a.isSubsetOf(b);

/** Gives `previous` itself while nothing in it has changed: with a new object, every row is estimated anew. */
export function cardFactsOf(
  entries: readonly TranscriptEntry[],
  viewer: MessageAuthorAttribution | undefined,
  previous = NO_CARD_FACTS,
): CardFacts {
  const [supersededCards, othersEntryIds] = [new Set<string>(), new Set<string>()];
  const latestBySubject = new Map<string, string>();
  const offering: { card: ResultCard; key: string }[] = [];
  const receipts = receiptsIndexOf(entries, previous.receipts);
  let prompt: TranscriptEntry | undefined;
  let lastPost: { view: SocialView; key: string } | undefined;
  for (const entry of entries) {
    // Later cards stay: after booking, the user may look for the same flights again, for somebody else.
    for (const flights of bookedFlightsOf(receipts, entry.id))
      for (const { card, key } of offering)
        if (offersOn(card).some((offer) => matchesFlights(offer, flights))) supersededCards.add(key);
    if (roleClassOf(entry) === 'user') prompt = entry;
    const list = cardListOf(entry);
    if (!list) continue;
    if (prompt && !isOwnEntry(prompt, viewer)) othersEntryIds.add(entry.id);
    list.items.forEach(({ card }, cardIndex) => {
      if (offersOn(card).length > 0) offering.push({ card, key: cardKeyOf(entry.id, cardIndex) });
      if (card.kind === 'zell') {
        if (lastPost && isDraftReplaced(lastPost.view, card.zell)) supersededCards.add(lastPost.key);
        lastPost = { view: card.zell, key: cardKeyOf(entry.id, cardIndex) };
      }
      const parts = partsOfKind(card.kind);
      for (const offered of offering)
        if (parts?.follows?.(card, offered.card)) supersededCards.add(offered.key);
      const subject = parts?.subject?.(card);
      if (subject === undefined) return;
      const earlier = latestBySubject.get(`${card.kind}:${subject}`);
      if (earlier) supersededCards.add(earlier);
      latestBySubject.set(`${card.kind}:${subject}`, cardKeyOf(entry.id, cardIndex));
    });
  }
  const isUnchanged =
    receipts === previous.receipts &&
    isEqual(supersededCards, previous.supersededCards) &&
    isEqual(othersEntryIds, previous.othersEntryIds);
  return isUnchanged ? previous : { supersededCards, othersEntryIds, receipts };
}

/** For the plane, which provides the facts. A streamed word doesn't repeat the search. */
export function useCardFactsOf(
  entries: readonly TranscriptEntry[],
  viewer: MessageAuthorAttribution | undefined,
): CardFacts {
  const steady = useSteadyEntries(entries);
  const [factsOf] = useState(() => {
    let last = NO_CARD_FACTS;
    return (list: typeof entries, who: typeof viewer) => (last = cardFactsOf(list, who, last));
  });
  return useMemo(() => factsOf(steady, viewer), [factsOf, steady, viewer]);
}
