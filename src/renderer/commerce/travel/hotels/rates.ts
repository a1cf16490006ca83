import type { Hotel, HotelDetailCard, RoomRate } from '../../../../card-formats/hotels/hotels.ts';
import type { Stay } from '../../../../card-formats/hotels/stay.ts';
import { formatMoneyText } from '../../../../card-formats/money/moneyText.ts';
import type { Texts } from '../../../../foundation/messages/texts.ts';
import { requestTag, cleanRequestText } from '../../../chat/cards/actions/requestText.ts';
import { text } from './messages.ts';

export interface OfferedRate {
  room: HotelDetailCard['rooms'][number];
  rate: RoomRate;
}

/** All that can be booked, the cheapest first. */
export const offeredRatesOf = ({ rooms }: Pick<HotelDetailCard, 'rooms'>): OfferedRate[] =>
  rooms
    .flatMap((room) => room.rates.map((rate) => ({ room, rate })))
    .filter(({ rate }) => rate.quantityAvailable !== 0)
    .toSorted((a, b) => a.rate.price.total.minor - b.rate.price.total.minor);

const roomOf = ({ room }: OfferedRate) => room.name;
const termsOf = ({ room, rate }: OfferedRate) =>
  [room.name, rate.name, rate.board, rate.payment, rate.cancellation.freeUntilMs !== undefined].join('\n');

/**
 * What the user has chosen, or the cheapest until then. Prices that were checked again come under new ids, or under ids
 * that stood for another room. Once the chosen room can't be had any more, the user has to choose again.
 */
export function chosenRateOf(
  rates: readonly OfferedRate[],
  chosen: OfferedRate | undefined,
): OfferedRate | undefined {
  if (!chosen) return rates[0];
  const alike = [termsOf, roomOf]
    .map((traitOf) => rates.filter((one) => traitOf(one) === traitOf(chosen)))
    .find(({ length }) => length > 0);
  return alike?.find(({ rate }) => rate.id === chosen.rate.id) ?? alike?.[0];
}

/** The prompt that asks the Bot to book, and what stands for it in the conversation. */
export function bookingRequestOf(
  hotel: Hotel,
  stay: Stay,
  { room, rate }: OfferedRate,
  { say }: Texts,
): [prompt: string, displayText: string] {
  const [roomName, name] = [cleanRequestText(room.name), cleanRequestText(hotel.name)];
  const { total } = rate.price;
  // A symbol alone doesn't say whose dollars.
  const price = `${formatMoneyText(total, 'en')} ${total.currency}`;
  const people = `${stay.adults} adults, ${stay.childAges.length} children, ${stay.rooms} rooms`;
  const tag = requestTag('hotel_booking_request', { v: 1, hotelRef: hotel.id, rateRef: rate.id });
  return [
    `Book ${roomName} at ${name}, ${stay.checkInDate} to ${stay.checkOutDate}, for ${people}, at ${price} in all.\n\n${tag}`,
    say(text.askBook, { room: roomName, name }),
  ];
}
