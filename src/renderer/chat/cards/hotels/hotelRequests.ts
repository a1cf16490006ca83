import type { Hotel, HotelsCard } from '../../../../card-formats/hotels/hotels.ts';
import type { Stay } from '../../../../card-formats/hotels/stay.ts';
import type { Texts } from '../../../../foundation/messages/texts.ts';
import { requestTag, cleanRequestText } from '../actions/requestText.ts';
import { text } from './messages.ts';

/** The prompt, and what stands for it in the conversation. */
type Request = [prompt: string, displayText: string];

export function hotelRatesRequest(hotel: Hotel, stay: Stay, { say }: Texts): Request {
  const name = cleanRequestText(hotel.name);
  const tag = requestTag('hotel_rates_request', { v: 1, hotelRef: hotel.id });
  return [
    `Show rooms and rates at ${name}, ${stay.checkInDate} to ${stay.checkOutDate}.\n\n${tag}`,
    say(text.askRooms, { name }),
  ];
}

export const hotelsRefreshRequest = ({ search: { place, stay } }: HotelsCard, { say }: Texts): Request => [
  `Refresh these hotel prices: ${cleanRequestText(place.label)}, ${stay.checkInDate} to ${stay.checkOutDate}.`,
  say(text.askRefresh),
];
