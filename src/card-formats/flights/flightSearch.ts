import { type Checked, listOf, optional, record, wholeNumberIn } from '../checks/checks.ts';
import {
  airlineCode,
  airportCode,
  cardId,
  epochMs,
  localDate,
  shortText,
  timeOfDay,
} from '../checks/commonFields.ts';
import { FLIGHT_LIMITS as limits } from './flightLimits.ts';
import { cabin } from './journey.ts';

/** For each journey, the airports on its two sides. */
function airportsPerJourney(leastPerSide: number) {
  const side = listOf(airportCode, leastPerSide, limits.airportsPerSide);
  return listOf(record({ origin: side, destination: side }), 1, limits.journeys);
}
export const searchedAirports = airportsPerJourney(1);

const passengers = record(
  {
    adults: wholeNumberIn(1, limits.travelers),
    children: wholeNumberIn(0, limits.travelers),
    infantsOnLap: wholeNumberIn(0, limits.travelers),
    childAges: optional(listOf(wholeNumberIn(0, 17), 0, limits.travelers)),
  },
  {
    children: ({ adults, children, infantsOnLap }) => adults + children + infantsOnLap <= limits.travelers,
    infantsOnLap: ({ adults, infantsOnLap }) => infantsOnLap <= adults,
    childAges: ({ children, childAges }) => childAges === undefined || childAges.length === children,
  },
);

export const maxStops = wholeNumberIn(0, limits.segments);
const airlines = optional(listOf(airlineCode, 0, limits.airlines));

const filters = record({
  maxStops: optional(maxStops),
  airlines: optional(record({ include: airlines, exclude: airlines })),
  departWindow: optional(record({ earliest: optional(timeOfDay), latest: optional(timeOfDay) })),
});

export const flightSearch = record(
  {
    journeys: listOf(
      record({ origin: shortText, destination: shortText, date: localDate }),
      1,
      limits.journeys,
    ),
    searchedAirports,
    skippedAirports: optional(airportsPerJourney(0)),
    passengers,
    cabin,
    filters: optional(filters),
    searchedAtMs: epochMs,
    sources: listOf(cardId, 1, limits.sources),
  },
  {
    journeys: ({ journeys }) =>
      journeys.every(({ date }, index) => date >= (journeys[index - 1]?.date ?? '')),
    searchedAirports: (search) => search.searchedAirports.length === search.journeys.length,
    skippedAirports: ({ skippedAirports, journeys }) =>
      skippedAirports === undefined || skippedAirports.length === journeys.length,
  },
);
export type FlightSearch = Checked<typeof flightSearch>;
