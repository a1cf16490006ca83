import type {
  CarExtra,
  CarRental,
  CarRentalDetailCard,
} from '../../../../card-formats/car-rentals/carRentals.ts';
import {
  type CarSearch,
  type CarTrip,
  rentalDaysOf,
} from '../../../../card-formats/car-rentals/carSearch.ts';
import type { TravelMoney } from '../../../../card-formats/money/money.ts';

export type CarRentalConstraint =
  | { kind: 'sizes'; sizes: NonNullable<CarSearch['sizes']> }
  | { kind: 'max_per_day' | 'max_total'; cap: TravelMoney }
  | { kind: 'automatic_only' | 'free_cancellation_only' };

export function carRentalConstraints({ sizes, budget, ...search }: CarSearch): CarRentalConstraint[] {
  const constraints: CarRentalConstraint[] = [];
  if (sizes) constraints.push({ kind: 'sizes', sizes });
  if (search.automaticOnly) constraints.push({ kind: 'automatic_only' });
  if (budget?.maxPerDay) constraints.push({ kind: 'max_per_day', cap: budget.maxPerDay });
  if (budget?.maxTotal) constraints.push({ kind: 'max_total', cap: budget.maxTotal });
  if (search.freeCancellationOnly) constraints.push({ kind: 'free_cancellation_only' });
  return constraints;
}

export const rentalTripKey = ({ rental, trip }: { rental: Pick<CarRental, 'id'>; trip: CarTrip }): string =>
  JSON.stringify([rental.id, trip.pickUpAt, trip.dropOffAt, trip.driverAge]);

/** Quantities, by the extra's id. */
export type ExtraPicks = ReadonlyMap<string, number>;

export interface CarRentalCharges {
  prepaid: TravelMoney;
  /** What is due at the counter: one amount for each currency. */
  dueAtCounter: TravelMoney[];
  extras: { extra: CarExtra; quantity: number; cost: TravelMoney }[];
}

/** The extra's own total holds where it is given, since a charge per day may be capped. */
function extraCostOf(
  { charge: { amount, per }, total }: CarExtra,
  trip: CarTrip,
  quantity: number,
): TravelMoney {
  const each = total?.minor ?? amount.minor * (per === 'day' ? rentalDaysOf(trip) : 1);
  return { minor: each * quantity, currency: amount.currency };
}

export function carRentalCharges(card: CarRentalDetailCard, picks: ExtraPicks): CarRentalCharges {
  const { total, dueAtCounter } = card.rental.price;
  const extras = card.extras.flatMap((extra) => {
    const quantity = picks.get(extra.id) ?? 0;
    return quantity > 0 ? { extra, quantity, cost: extraCostOf(extra, card.trip, quantity) } : [];
  });
  const prepaid = { ...total };
  const due = new Map<string, number>(dueAtCounter && [[dueAtCounter.currency, dueAtCounter.minor]]);
  for (const { extra, cost } of extras) {
    if (extra.payAt === 'booking' && cost.currency === total.currency) prepaid.minor += cost.minor;
    else due.set(cost.currency, (due.get(cost.currency) ?? 0) + cost.minor);
  }
  return { prepaid, dueAtCounter: Array.from(due, ([currency, minor]) => ({ minor, currency })), extras };
}
