import type { FlightDetailCard, FlightsCard } from '../../../../card-formats/flights/flights.ts';
import type { FlightOffer } from '../../../../card-formats/flights/offer.ts';
import type { OrderFlight } from '../../../../card-formats/orders/orderLines.ts';

/** The same for two cards that answer the same search, so that the later one supersedes the earlier. */
export const flightSearchKeyOf = ({
  search: { journeys, passengers, cabin, filters },
}: FlightsCard): string =>
  JSON.stringify([
    journeys.map(({ origin, destination, date }) => [origin, destination, date]),
    passengers.adults,
    passengers.children,
    passengers.infantsOnLap,
    passengers.childAges ?? [],
    cabin,
    filters?.maxStops ?? null,
    filters?.airlines?.include?.toSorted() ?? [],
    filters?.airlines?.exclude?.toSorted() ?? [],
    filters?.departWindow?.earliest ?? null,
    filters?.departWindow?.latest ?? null,
  ]);

export const matchesFlights = ({ journeys }: FlightOffer, flights: readonly OrderFlight[]): boolean =>
  journeys.every(({ origin, departLocal }) =>
    flights.some((flight) => flight.origin === origin.iata && flight.departsAt === departLocal),
  );

const ENDS = ['origin', 'destination'] as const;

/** Airports that the search left out, and those that were asked for by code and that no offer uses. */
export function unsearchedAirportsOf({ search, offers }: FlightsCard): {
  skipped: string[];
  unmatched: string[];
} {
  const skipped = search.skippedAirports?.flatMap(({ origin, destination }) => [...origin, ...destination]);
  const unmatched = search.journeys.flatMap((asked, index) =>
    ENDS.filter(
      (end) =>
        search.searchedAirports[index]?.[end].includes(asked[end]) &&
        !offers.some(({ journeys }) => journeys[index]?.[end].iata === asked[end]),
    ).map((end) => asked[end]),
  );
  return { skipped: [...new Set(skipped)], unmatched };
}

/** The card's own fare first; none when there is nothing to choose. */
export function fareOptionsOf({ offer, fareOptions = [] }: FlightDetailCard): FlightOffer[] {
  const others = fareOptions.filter(({ id }) => id !== offer.id);
  return others.length > 0 ? [offer, ...others] : [];
}
