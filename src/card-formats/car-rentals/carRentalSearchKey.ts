import type { TravelMoney } from '../money/money.ts';
import type { CarSearch } from './carSearch.ts';

/** About a hundred metres. */
const COORDINATE_DECIMALS = 3;

const rounded = (degrees: number) => Number(degrees.toFixed(COORDINATE_DECIMALS));
const capOf = (money: TravelMoney | undefined) => (money ? [money.minor, money.currency] : null);

/** Two searches that ask for the same have the same key, whenever they ran. */
export function carRentalSearchKey({
  place,
  radiusKm,
  trip,
  budget,
  sizes = [],
  ...search
}: CarSearch): string {
  return JSON.stringify([
    (radiusKm === undefined && place.airportCode) || [
      rounded(place.geo.latitude),
      rounded(place.geo.longitude),
    ],
    radiusKm ?? null,
    trip.pickUpAt,
    trip.dropOffAt,
    trip.driverAge,
    capOf(budget?.maxPerDay),
    capOf(budget?.maxTotal),
    sizes.toSorted(),
    search.automaticOnly === true,
    search.freeCancellationOnly === true,
  ]);
}
