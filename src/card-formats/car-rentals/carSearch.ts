import { DAY_MS } from '../../foundation/timing/durations.ts';
import {
  type Checked,
  flag,
  numberIn,
  optional,
  record,
  someOf,
  where,
  wholeNumberIn,
} from '../checks/checks.ts';
import { airportCode, epochMs, geoPoint, localDateTime, shortText } from '../checks/commonFields.ts';
import { travelMoney } from '../money/money.ts';
import { CAR_RENTAL_LIMITS as limits } from './carRentalLimits.ts';

export const CAR_SIZES = [
  'mini',
  'economy',
  'compact',
  'midsize',
  'standard',
  'fullsize',
  'premium',
  'luxury',
] as const;

/** Each day begun counts, by the clock at the counter. */
export const rentalDaysOf = ({ pickUpAt, dropOffAt }: { pickUpAt: string; dropOffAt: string }): number =>
  Math.ceil((Date.parse(`${dropOffAt}Z`) - Date.parse(`${pickUpAt}Z`)) / DAY_MS);

export const trip = record(
  { pickUpAt: localDateTime, dropOffAt: localDateTime, driverAge: wholeNumberIn(16, 120) },
  { dropOffAt: (times) => rentalDaysOf(times) >= 1 && rentalDaysOf(times) <= limits.maxDays },
);
export type CarTrip = Checked<typeof trip>;

export const carSearch = record(
  {
    place: record({ geo: geoPoint, airportCode: optional(airportCode), label: optional(shortText) }),
    radiusKm: optional(where(numberIn(0, limits.maxRadiusKm), (radius) => radius > 0)),
    trip,
    budget: optional(record({ maxPerDay: optional(travelMoney), maxTotal: optional(travelMoney) })),
    sizes: optional(someOf(CAR_SIZES, 1)),
    automaticOnly: optional(flag),
    freeCancellationOnly: optional(flag),
    found: wholeNumberIn(0, limits.found),
    searchedAtMs: epochMs,
  },
  { radiusKm: ({ radiusKm, place }) => radiusKm !== undefined || place.airportCode !== undefined },
);
export type CarSearch = Checked<typeof carSearch>;
