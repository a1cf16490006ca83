import {
  type Checked,
  distinctBy,
  exactly,
  flag,
  listOf,
  matching,
  oneOf,
  optional,
  type ReadBy,
  readerOf,
  record,
  variants,
  wholeNumberIn,
  wordsUpTo,
} from '../checks/checks.ts';
import {
  cardId,
  epochMs,
  geoPoint,
  holdsUntil,
  longText,
  offerSource,
  shortText,
  webAddress,
} from '../checks/commonFields.ts';
import { isScheduleFor, type RefundSchedule, refundSchedule } from '../hotels/refundSchedule.ts';
import { isInCurrencyOf, isShareOf, pricePartRules, type TravelMoney, travelMoney } from '../money/money.ts';
import { CAR_RENTAL_LIMITS as limits } from './carRentalLimits.ts';
import { CAR_SIZES, type CarTrip, carSearch, rentalDaysOf, trip } from './carSearch.ts';

const vehicle = record({
  sipp: optional(matching(/^[A-Z]{4}$/)),
  size: oneOf(CAR_SIZES),
  body: oneOf(['car', 'wagon', 'suv', 'van', 'convertible', 'pickup', 'other']),
  model: optional(shortText),
  orSimilar: flag,
  seats: optional(wholeNumberIn(1, limits.seats)),
  doors: optional(wholeNumberIn(2, limits.doors)),
  bags: optional(wholeNumberIn(0, limits.bags)),
  transmission: oneOf(['automatic', 'manual', 'unknown']),
  fuel: oneOf(['petrol', 'diesel', 'hybrid', 'electric', 'unknown']),
  airConditioning: optional(flag),
  photo: optional(webAddress),
});

const rentalFields = {
  vehicle,
  price: record({ total: travelMoney, perDay: optional(travelMoney), dueAtCounter: optional(travelMoney) }),
  id: cardId,
  company: record({ name: shortText, logoUrl: optional(webAddress) }),
  pickUp: record({
    kind: oneOf(['terminal', 'shuttle', 'meet_and_greet', 'counter']),
    address: optional(shortText),
    geo: optional(geoPoint),
  }),
  payment: oneOf(['pay_now', 'deposit', 'pay_at_counter']),
  mileage: variants('kind', {
    unlimited: record({}),
    limited: record({ distance: wholeNumberIn(1), unit: oneOf(['km', 'mi']), per: oneOf(['day', 'rental']) }),
    unknown: record({}),
  }),
  cancellation: refundSchedule,
  expiresAtMs: optional(epochMs),
  source: offerSource,
};

const cancellation = (own: { price: { total: TravelMoney }; cancellation: RefundSchedule }) =>
  isScheduleFor(own.price.total, own.cancellation);

const rental = record(rentalFields, { cancellation });
export type CarRental = Checked<typeof rental>;

const detailedRental = record(
  {
    ...rentalFields,
    base: optional(travelMoney),
    tax: optional(travelMoney),
    fees: optional(travelMoney),
    included: listOf(record({ kind: cardId, label: shortText }), 0, limits.included),
    conditions: listOf(longText, 0, limits.conditions),
  },
  { cancellation, ...pricePartRules },
);

const extra = record(
  {
    charge: record({ amount: travelMoney, per: oneOf(['day', 'rental']) }),
    id: cardId,
    category: oneOf(['protection', 'equipment', 'driver', 'fuel', 'other']),
    kind: cardId,
    label: shortText,
    description: optional(wordsUpTo(limits.descriptionChars)),
    total: optional(travelMoney),
    payAt: oneOf(['booking', 'counter']),
    maxQuantity: wholeNumberIn(1, limits.extraQuantity),
  },
  {
    // A charge per day may be capped, so its total is only known to be no less than one day's.
    total: ({ charge: { amount, per }, total = amount }) =>
      isInCurrencyOf(amount, total) &&
      (per === 'day' ? total.minor >= amount.minor : total.minor === amount.minor),
  },
);
export type CarExtra = Checked<typeof extra>;

const isPricedFor = (times: CarTrip, { price }: CarRental) =>
  isShareOf(price.total, price.perDay, rentalDaysOf(times));

export const readCarRentalsCard = readerOf(
  {
    kind: exactly('car_rentals'),
    v: exactly(1),
    search: carSearch,
    rentals: distinctBy('id', listOf(rental, 1, limits.rentals)),
    goodUntilMs: epochMs,
  },
  {
    rentals: ({ rentals, search }) =>
      rentals.length <= search.found && rentals.every((each) => isPricedFor(search.trip, each)),
    goodUntilMs: ({ goodUntilMs, search, rentals }) =>
      goodUntilMs > search.searchedAtMs && rentals.every((each) => holdsUntil(each, goodUntilMs)),
  },
);
export type CarRentalsCard = ReadBy<typeof readCarRentalsCard>;

export const readCarRentalDetailCard = readerOf(
  {
    kind: exactly('car_rental_detail'),
    v: exactly(1),
    trip,
    rental: detailedRental,
    extras: distinctBy('id', listOf(extra, 0, limits.extras)),
    checkedAtMs: epochMs,
    goodUntilMs: epochMs,
  },
  {
    rental: (card) => isPricedFor(card.trip, card.rental),
    extras: ({ extras, rental: { price } }) =>
      extras.every(({ payAt, charge }) => payAt !== 'booking' || isInCurrencyOf(price.total, charge.amount)),
    goodUntilMs: (card) => card.goodUntilMs > card.checkedAtMs && holdsUntil(card.rental, card.goodUntilMs),
  },
);
export type CarRentalDetailCard = ReadBy<typeof readCarRentalDetailCard>;
