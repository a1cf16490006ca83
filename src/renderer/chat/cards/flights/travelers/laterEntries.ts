import { cardListOf } from '../../../../../card-formats/entryCards.ts';
import {
  type FlightTravelersReply,
  readFlightTravelersReply,
} from '../../../../../card-formats/flights/flightTravelersReply.ts';
import { isOfferWithId, offersOn } from '../../../../../card-formats/flights/offersOn.ts';
import type { TranscriptEntry } from '../../../../../card-formats/transcriptEntry.ts';
import { orderOf } from '../../order-outcomes/receipts.ts';
import { matchesFlights } from '../flightFacts.ts';

type Entries = readonly TranscriptEntry[];

/** A travelers card. What came later is told by the order of entries, which no clock can upset. */
export interface AskedTravelers {
  entryId: string;
  offerId: string;
}

function entriesAfter(entries: Entries, entryId: string): Entries {
  const index = entries.findLastIndex(({ id }) => id === entryId);
  return index < 0 ? [] : entries.slice(index + 1);
}

const cardsOf = (entry: TranscriptEntry) => cardListOf(entry)?.items.map(({ card }) => card) ?? [];

const asksAgain = (entry: TranscriptEntry, offerId: string) =>
  cardsOf(entry).some((card) => card.kind === 'flight_travelers' && card.offerId === offerId);

/** A reply after the next card for the same offer answers that one. */
export function travelersReplyIn(
  entries: Entries,
  { entryId, offerId }: AskedTravelers,
): FlightTravelersReply | undefined {
  for (const entry of entriesAfter(entries, entryId)) {
    if (asksAgain(entry, offerId)) break;
    const reply =
      entry.kind === 'message' && entry.role === 'user' && readFlightTravelersReply(entry.content);
    if (reply && reply.offerId === offerId) return reply;
  }
  return undefined;
}

/** The Bot has gone on to order these flights, or has asked for their travelers anew. */
export function hasNewerFlightOrder(entries: Entries, { entryId, offerId }: AskedTravelers): boolean {
  return entriesAfter(entries, entryId).some((entry) => {
    const flights = entry.kind === 'send-message' ? orderOf(entry)?.flights : undefined;
    if (!flights?.length) return asksAgain(entry, offerId);
    const offer = entries.flatMap(cardsOf).flatMap(offersOn).findLast(isOfferWithId(offerId));
    return !offer || matchesFlights(offer, flights);
  });
}
