import { formatMoneyText } from '../../../../../card-formats/money/moneyText.ts';
import type { Texts } from '../../../../../foundation/messages/texts.ts';
import { requestTag, requestText } from '../../actions/requestText.ts';
import { fareNameOf } from '../fareTexts.ts';
import { tripText } from '../tripTexts.ts';
import type { BookedOffer } from './bookingLink.ts';
import { text } from './messages.ts';

const MOST_TRIP_CHARACTERS = 600;

/** Names the flight for the Bot, since the conversation may hold others. */
export const flightNameOf = ({ offer, search }: BookedOffer, texts: Texts): string =>
  requestText(tripText(offer, search.searchedAirports, texts), MOST_TRIP_CHARACTERS);

export function flightBookingRequestOf(
  booked: BookedOffer,
  link: string | undefined,
  texts: Texts,
): { prompt: string; shownText: string } {
  const { offer } = booked;
  const shownText = texts.say(text.request, {
    trip: flightNameOf(booked, texts),
    fare: requestText(fareNameOf(offer.fare, texts)),
    total: formatMoneyText(offer.price.total, texts.locale),
  });
  return {
    shownText,
    prompt: `${shownText}\n\n${requestTag('flight_booking_request', { v: 1, offerRef: offer.id, link })}`,
  };
}
