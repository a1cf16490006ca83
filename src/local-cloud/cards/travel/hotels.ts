import type { Hotel, HotelDetailCard } from '../../../card-formats/hotels/hotels.ts';
import { dateIn } from '../flights/timetable.ts';
import type { Scene, Shown } from '../showcase.ts';
import { freeCancellationUntil, LONGEST_NAME, moneyIn, priceTimesIn } from './prices.ts';

const NIGHTS = 3;

const HOTELS = [
  ['Casa do Largo', 'Largo de São Domingos 12', 118, 4, 9.2, 41.1432, -8.6152],
  ['Pensão das Gaivotas', 'Rua da Reboleira 31', 74, 2, 8.4, 41.1408, -8.6085],
  ['The Tile House', 'Rua das Flores 140', 156, 4, 9.4, 41.1462, -8.6102],
  ['Hotel Miradouro Velho', 'Rua da Vitória 58', 97, 3, 8.7, 41.1452, -8.6218],
  ['Jardim Suites', 'Rua do Breiner 96', 132, 4, 8.9, 41.1412, -8.6275],
  ['Palacete do Rio', 'Cais das Pedras 8', 189, 5, 9.6, 41.1448, -8.6012],
] as const;

const AMENITIES = [
  'Wi-Fi',
  'Breakfast',
  'Roof terrace',
  'Air conditioning',
  'Bar',
  'Lift',
  'Parking nearby',
  'Laundry',
  'Late check-in',
  'Bicycles to borrow',
];

const ROOMS = [
  ['Small double', 'double bed', 0, 'room_only'],
  ['Double with balcony', 'queen bed', 24, 'breakfast'],
  ['Garden room', 'queen bed', 32, 'breakfast'],
  ['Attic studio', 'king bed', 45, 'room_only'],
  ['River-view suite', 'king bed', 71, 'breakfast'],
] as const;

const stayIn = ({ nowMs }: Scene) => ({
  checkInDate: dateIn(21, nowMs),
  checkOutDate: dateIn(21 + NIGHTS, nowMs),
  rooms: 1,
  adults: 2,
  childAges: [],
});

const priceIn = (scene: Scene, nightly: number) => ({
  total: moneyIn(scene, nightly * NIGHTS),
  perNight: moneyIn(scene, nightly),
});

const idOf = (index: number) => `hotel-${index + 1}`;

function hotelOf(
  [name, street, nightly, starRating, reviewScore, latitude, longitude]: (typeof HOTELS)[number],
  index: number,
  scene: Scene,
): Hotel {
  const needed = {
    id: idOf(index),
    amenities: [],
    cheapest: priceIn(scene, nightly),
    source: { provider: scene.variant === 'listed' ? 'google_hotels' : 'agency' },
  };
  if (scene.variant === 'odd') return { ...needed, name: LONGEST_NAME, photos: [] };
  return {
    ...needed,
    name,
    starRating,
    reviewScore,
    address: `${street}, Porto`,
    geo: { latitude, longitude },
    photos: [scene.picture('hotel', name), scene.picture('room', name), scene.picture('landscape', name)],
    amenities: AMENITIES,
    website: `https://hotels.example/${idOf(index)}`,
  };
}

/** The variants are `stale`, `odd` and `listed`, whose prices a comparison site lists. */
export function hotelsShown(scene: Scene): Shown<'hotels'> {
  const { checkedAtMs, goodUntilMs } = priceTimesIn(scene);
  return {
    lead: 'These are all a short walk from the river. **Casa do Largo** is the one I’d pick.',
    line: 'Casa do Largo, €118 a night, and five more',
    card: {
      kind: 'hotels',
      v: 1,
      search: {
        place: { label: scene.variant === 'odd' ? LONGEST_NAME : 'Porto' },
        radiusKm: 2,
        stay: stayIn(scene),
        budget: { maxPerNight: moneyIn(scene, 200) },
        found: 48,
        searchedAtMs: checkedAtMs,
      },
      hotels: HOTELS.map((row, index) => hotelOf(row, index, scene)),
      goodUntilMs,
    },
  };
}

/** The variants are `stale`, `sold-out`, `odd` and `listed`, which has no rates either. */
export function hotelDetailShown(scene: Scene, hotelId?: string): Shown<'hotel_detail'> {
  const row = HOTELS.find((_, index) => idOf(index) === hotelId) ?? HOTELS[0];
  const [name, , nightly] = row;
  // An id names a rate of this check, and of no other.
  const checkId = Math.round(scene.nowMs).toString(36);
  const rooms = ROOMS.map(([room, bed, more, board], index): HotelDetailCard['rooms'][number] => {
    const price = priceIn(scene, nightly + more);
    const cancellation =
      more > 0 ? freeCancellationUntil(dateIn(19, scene.nowMs), price.total) : { refunds: [] };
    const terms = { payment: 'pay_now', cardPayable: true, quantityAvailable: 6 - index } as const;
    return {
      ...(scene.variant === 'odd'
        ? { name: LONGEST_NAME }
        : { name: room, photos: [scene.picture('room', room)] }),
      beds: [{ type: bed, count: 1 }],
      rates: [{ id: `${checkId}/${index + 1}`, price, board, cancellation, conditions: [], ...terms }],
    };
  });
  return {
    lead: `Here is what ${name} has for your dates:`,
    line: `Rooms at ${name} from €${nightly} a night`,
    card: {
      kind: 'hotel_detail',
      v: 1,
      stay: stayIn(scene),
      hotel: hotelOf(row, HOTELS.indexOf(row), scene),
      rooms: /^(sold-out|listed)$/.test(scene.variant) ? [] : rooms,
      ...priceTimesIn(scene),
    },
  };
}
