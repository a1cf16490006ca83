import {
  areDistinct,
  type Checked,
  distinctBy,
  exactly,
  flag,
  listOf,
  numberIn,
  oneOf,
  optional,
  type ReadBy,
  readerOf,
  record,
  where,
  wholeNumberIn,
} from '../checks/checks.ts';
import {
  cardId,
  count,
  epochMs,
  geoPoint,
  holdsUntil,
  longText,
  offerSource,
  shortText,
  timeOfDay,
  webAddress,
} from '../checks/commonFields.ts';
import { isInCurrencyOf, isShareOf, pricePartRules, travelMoney } from '../money/money.ts';
import { HOTEL_LIMITS as limits } from './hotelLimits.ts';
import { isScheduleFor, refundSchedule } from './refundSchedule.ts';
import { beds, board, nightsOf, type Stay, starRating, stay } from './stay.ts';

const price = record({ total: travelMoney, perNight: optional(travelMoney) });
const photos = listOf(webAddress, 0, limits.photos);

const isPriceFor = (dates: Stay, { total, perNight }: Checked<typeof price>) =>
  isShareOf(total, perNight, nightsOf(dates));

const hotel = record({
  id: cardId,
  name: shortText,
  geo: optional(geoPoint),
  address: optional(shortText),
  starRating: optional(starRating),
  reviewScore: optional(numberIn(0, limits.maxReviewScore)),
  reviewCount: optional(count),
  chain: optional(shortText),
  brand: optional(shortText),
  photos,
  amenities: listOf(shortText, 0, limits.amenities),
  checkInAfter: optional(timeOfDay),
  checkOutBefore: optional(timeOfDay),
  cheapest: price,
  expiresAtMs: optional(epochMs),
  source: offerSource,
  website: optional(webAddress),
  description: optional(longText),
  logoUrl: optional(webAddress),
});
export type Hotel = Checked<typeof hotel>;

/** Whether the price is one that a comparison site lists, and not one of the rates that can be booked. */
export const hasListingPrice = ({ source }: Hotel): boolean => source.provider === 'google_hotels';

const rate = record(
  {
    id: cardId,
    name: optional(shortText),
    price,
    base: optional(travelMoney),
    tax: optional(travelMoney),
    fees: optional(travelMoney),
    board,
    payment: oneOf(['pay_now', 'deposit', 'pay_at_property']),
    cardPayable: flag,
    cancellation: refundSchedule,
    conditions: listOf(longText, 0, limits.rateConditions),
    quantityAvailable: optional(wholeNumberIn(0, limits.quantityAvailable)),
    expiresAtMs: optional(epochMs),
  },
  { ...pricePartRules, cancellation: (own) => isScheduleFor(own.price.total, own.cancellation) },
);
export type RoomRate = Checked<typeof rate>;

const room = record({
  name: shortText,
  beds: optional(beds),
  photos: optional(photos),
  /** None once it is sold out. */
  rates: listOf(rate, 0, limits.rates),
});

const hotelSearch = record({
  place: record({ label: shortText, geo: optional(geoPoint) }),
  radiusKm: where(numberIn(0, limits.maxRadiusKm), (radius) => radius > 0),
  stay,
  budget: optional(record({ maxPerNight: optional(travelMoney), maxTotal: optional(travelMoney) })),
  freeCancellationOnly: optional(flag),
  found: count,
  searchedAtMs: epochMs,
});

export const readHotelsCard = readerOf(
  {
    kind: exactly('hotels'),
    v: exactly(1),
    search: hotelSearch,
    hotels: distinctBy('id', listOf(hotel, 1, limits.hotels)),
    goodUntilMs: epochMs,
  },
  {
    hotels: ({ hotels, search }) =>
      hotels.length <= search.found && hotels.every(({ cheapest }) => isPriceFor(search.stay, cheapest)),
    goodUntilMs: ({ goodUntilMs, search, hotels }) =>
      goodUntilMs > search.searchedAtMs && hotels.every((each) => holdsUntil(each, goodUntilMs)),
  },
);
export type HotelsCard = ReadBy<typeof readHotelsCard>;

const agreesWithCheapest = (of: Hotel, { price: { total } }: RoomRate) =>
  isInCurrencyOf(of.cheapest.total, total) && (hasListingPrice(of) || total.minor >= of.cheapest.total.minor);

export const readHotelDetailCard = readerOf(
  {
    kind: exactly('hotel_detail'),
    v: exactly(1),
    stay,
    hotel,
    rooms: listOf(room, 0, limits.rooms),
    checkedAtMs: epochMs,
    goodUntilMs: epochMs,
  },
  {
    hotel: (card) => isPriceFor(card.stay, card.hotel.cheapest),
    rooms(card) {
      const rates = card.rooms.flatMap((each) => each.rates);
      return (
        areDistinct(rates.map(({ id }) => id)) &&
        rates.every((each) => isPriceFor(card.stay, each.price) && agreesWithCheapest(card.hotel, each))
      );
    },
    goodUntilMs: ({ goodUntilMs, ...card }) =>
      goodUntilMs > card.checkedAtMs &&
      [card.hotel, ...card.rooms.flatMap(({ rates }) => rates)].every((each) =>
        holdsUntil(each, goodUntilMs),
      ),
  },
);
export type HotelDetailCard = ReadBy<typeof readHotelDetailCard>;
