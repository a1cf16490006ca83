import {
  type Check,
  type Checked,
  distinctBy,
  either,
  exactly,
  flag,
  listOf,
  oneOf,
  optional,
  record,
  someOf,
  where,
  wholeNumberIn,
} from '../checks/checks.ts';
import { cardId, epochMs, shortText } from '../checks/commonFields.ts';
import { isInCurrencyOf, travelMoney } from '../money/money.ts';
import { FLIGHT_LIMITS as limits } from './flightLimits.ts';
import { cabin, journey } from './journey.ts';

const PASSENGER_TYPES = ['adult', 'child', 'infant_on_lap'] as const;
const passengerType = oneOf(PASSENGER_TYPES);
const bookability = oneOf(['bookable', 'handoff']);
const fareTerm = oneOf(['free', 'fee', 'not_allowed', 'unknown']);
const bagCount = either(wholeNumberIn(0, 9), exactly('unknown'));

export const fare = record({
  name: optional(shortText),
  cabin,
  flexibility: record({ refund: fareTerm, change: fareTerm }),
  bags: listOf(record({ passengerType, carryOn: bagCount, checked: bagCount }), 0, PASSENGER_TYPES.length),
});

export type FlightFare = Checked<typeof fare>;

const passengerPrice = record({
  type: passengerType,
  count: wholeNumberIn(1, limits.travelers),
  perPerson: optional(travelMoney),
});

const price = record(
  {
    total: travelMoney,
    base: optional(travelMoney),
    taxes: optional(travelMoney),
    fees: optional(travelMoney),
    perPassenger: listOf(passengerPrice, 0, PASSENGER_TYPES.length),
    sellerMayAddFees: optional(flag),
  },
  {
    base: ({ total, base }) => isInCurrencyOf(total, base),
    taxes: ({ total, taxes }) => isInCurrencyOf(total, taxes),
    fees: ({ total, fees }) => isInCurrencyOf(total, fees),
    perPassenger: ({ total, perPassenger }) =>
      perPassenger.every(({ perPerson }) => isInCurrencyOf(total, perPerson)),
  },
);

const provenance = record({ source: cardId });

/** How the price compares with that of another source; a negative `deltaMinor` says that it is lower there. */
const priceCheck = record({
  verdict: oneOf(['matched', 'cheaper_elsewhere']),
  otherSource: cardId,
  otherTotal: optional(travelMoney),
  deltaMinor: optional(wholeNumberIn(Number.MIN_SAFE_INTEGER)),
  checkedAtMs: epochMs,
});

/** The same flights from another source. */
const alternate = record({
  id: cardId,
  fare,
  price,
  provenance,
  bookability,
  expiresAtMs: optional(epochMs),
});
export type AlternateOffer = Checked<typeof alternate>;

export const offer = record(
  {
    id: cardId,
    journeys: listOf(journey, 1, limits.journeys),
    fare,
    price,
    provenance,
    priceCheck,
    bookability,
    expiresAtMs: optional(epochMs),
    seatsLeft: optional(wholeNumberIn(0, 999)),
    emissionsKg: optional(wholeNumberIn(0, 100_000)),
    labels: someOf(['best', 'cheapest', 'fastest']),
    alternate: optional(alternate),
  },
  {
    priceCheck: (own) =>
      own.priceCheck.otherSource !== own.provenance.source &&
      isInCurrencyOf(own.price.total, own.priceCheck.otherTotal),
    alternate: ({ alternate: other, ...own }) =>
      other === undefined ||
      (other.id !== own.id &&
        other.fare.cabin === own.fare.cabin &&
        other.provenance.source !== own.provenance.source &&
        isInCurrencyOf(own.price.total, other.price.total)),
  },
);
export type FlightOffer = Checked<typeof offer>;

/** Offers that stand side by side are compared by price, so they share a currency. */
export const offersUpTo = (max: number): Check<FlightOffer[]> =>
  where(
    distinctBy('id', listOf(offer, 1, max)),
    (offers) => new Set(offers.map((each) => each.price.total.currency)).size === 1,
  );
