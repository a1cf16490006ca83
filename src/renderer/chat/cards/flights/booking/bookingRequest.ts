import { formatMoneyText } from '../../../../../card-formats/money/moneyText.ts';
import type { TranscriptEntry } from '../../../../../card-formats/transcriptEntry.ts';
import type { Texts } from '../../../../../foundation/messages/texts.ts';
import { requestTag, cleanRequestText } from '../../actions/requestText.ts';
import { fareNameOf } from '../fareTexts.ts';
import { tripText } from '../tripTexts.ts';
import type { BookedOffer } from './bookingLink.ts';
import { text } from './messages.ts';

const REQUEST_TAG = 'flight_booking_request';
const MOST_TRIP_CHARACTERS = 600;

/** Names the flight for the Bot, since the conversation may hold others. */
export const flightNameOf = ({ offer, search }: BookedOffer, texts: Texts): string =>
  cleanRequestText(tripText(offer, search.searchedAirports, texts), MOST_TRIP_CHARACTERS);

export function flightBookingRequestOf(
  booked: BookedOffer,
  link: string | undefined,
  texts: Texts,
): { prompt: string; shownText: string } {
  const { offer } = booked;
  const shownText = texts.say(text.request, {
    trip: flightNameOf(booked, texts),
    fare: cleanRequestText(fareNameOf(offer.fare, texts)),
    total: formatMoneyText(offer.price.total, texts.locale),
  });
  return {
    shownText,
    prompt: `${shownText}\n\n${requestTag(REQUEST_TAG, { v: 1, offerRef: offer.id, link })}`,
  };
}

/** The user's message that asks for this offer. */
export function bookingRequestIdOf(entries: readonly TranscriptEntry[], offerId: string): string | undefined {
  const [opening = ''] = requestTag(REQUEST_TAG, { v: 1, offerRef: offerId }).split('}', 1);
  return entries.findLast(
    (entry) => entry.kind === 'message' && entry.role === 'user' && entry.content.includes(opening),
  )?.id;
}
