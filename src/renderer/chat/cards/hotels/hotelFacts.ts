import type { HotelDetailCard, HotelsCard, RoomRate } from '../../../../card-formats/hotels/hotels.ts';
import type { Stay } from '../../../../card-formats/hotels/stay.ts';
import type { TravelMoney } from '../../../../card-formats/money/money.ts';

export type HotelConstraint =
  { kind: 'max-per-night' | 'max-total'; money: TravelMoney } | { kind: 'free-cancellation' };

export function hotelConstraints({ budget, freeCancellationOnly }: HotelsCard['search']): HotelConstraint[] {
  const constraints: HotelConstraint[] = [];
  if (budget?.maxPerNight) constraints.push({ kind: 'max-per-night', money: budget.maxPerNight });
  if (budget?.maxTotal) constraints.push({ kind: 'max-total', money: budget.maxTotal });
  if (freeCancellationOnly) constraints.push({ kind: 'free-cancellation' });
  return constraints;
}

export const hasHotelsMap = ({ hotels }: HotelsCard): boolean => hotels.some(({ geo }) => geo);

const stayKeyOf = (stay: Stay) => [
  stay.checkInDate,
  stay.checkOutDate,
  stay.rooms,
  stay.adults,
  stay.childAges,
];

export const hotelSearchKey = ({ search }: HotelsCard): string =>
  JSON.stringify([search.place.label, search.radiusKm, stayKeyOf(search.stay), hotelConstraints(search)]);

export const hotelStayKey = ({ hotel, stay }: Pick<HotelDetailCard, 'hotel' | 'stay'>): string =>
  JSON.stringify([hotel.id, stayKeyOf(stay)]);

export type OfferedRoom = HotelDetailCard['rooms'][number] & { id: string; lowest: RoomRate };

const byTotal = (a: RoomRate, b: RoomRate) => a.price.total.minor - b.price.total.minor;

/** The room types that are not sold out, each with its lowest rate; the cheapest first. */
export const offeredRoomsOf = ({ rooms }: HotelDetailCard): OfferedRoom[] =>
  rooms
    .flatMap((room) => {
      const [lowest] = room.rates
        .filter(({ quantityAvailable }) => quantityAvailable !== 0)
        .toSorted(byTotal);
      return lowest ? { ...room, id: lowest.id, lowest } : [];
    })
    .toSorted((a, b) => byTotal(a.lowest, b.lowest));
