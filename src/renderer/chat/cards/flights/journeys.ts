import type { FlightSearch } from '../../../../card-formats/flights/flightSearch.ts';
import type { FlightJourney } from '../../../../card-formats/flights/journey.ts';
import type { FlightOffer } from '../../../../card-formats/flights/offer.ts';
import { DAY_MS } from '../../../../foundation/timing/durations.ts';
import { dateRangeText, dateText } from '../../../platform/messages/dateTexts.ts';
import type { TimedFlight } from '../travel/clockTexts.ts';

export type SearchedAirports = FlightSearch['searchedAirports'];

/** Times on a card are those of the airport's clock. Read and written as UTC, they stay as they are for any viewer. */
const wallClockMsOf = (local: string) => Date.parse(`${local}Z`);

export const airportTimeText = (local: string, locale: string): string =>
  dateText(wallClockMsOf(local), 'time', locale, 'UTC');

const dayOf = (local: string) => new Date(local.slice(0, 10));

export const airportDayText = (local: string, locale: string): string =>
  dateText(dayOf(local), 'weekdayAndDay', locale, 'UTC');

/** From the first of these days to the last. */
export function tripDatesText(dates: readonly string[], locale: string): string {
  const [first = '', last = ''] = [dates[0], dates.at(-1)];
  if (first.slice(0, 10) === last.slice(0, 10)) return airportDayText(first, locale);
  return dateRangeText(dayOf(first), dayOf(last), 'day', locale, 'UTC');
}

export const daysBetween = (from: string, to: string): number =>
  (dayOf(to).getTime() - dayOf(from).getTime()) / DAY_MS;

export const timedFlightOf = (
  from: string,
  departLocal: string,
  to: string,
  arriveLocal: string,
): TimedFlight => ({
  departsAtMs: wallClockMsOf(departLocal),
  arrivesAtMs: wallClockMsOf(arriveLocal),
  from: { code: from, timeZone: 'UTC' },
  to: { code: to, timeZone: 'UTC' },
});

export const airlineNamesOf = (journeys: readonly FlightJourney[]): string =>
  [...new Set(journeys.flatMap(({ segments }) => segments.map(({ marketing }) => marketing.name)))].join(
    ' + ',
  );

export const firstCarrierOf = (journeys: readonly FlightJourney[]) => journeys[0]?.segments[0]?.marketing;

export const placeNameOf = (airport: FlightJourney['origin']): string => airport.city ?? airport.iata;

/** Coming back to another airport of the same city is still a round trip. */
export function tripKindOf(journeys: readonly FlightJourney[], searched: SearchedAirports) {
  const [out, back] = journeys;
  if (!out || !back) return 'one_way';
  const returns = (end: 'origin' | 'destination', code: string) =>
    code === out[end].iata || searched[0]?.[end].includes(code);
  return journeys.length === 2 &&
    returns('destination', back.origin.iata) &&
    returns('origin', back.destination.iata)
    ? 'round_trip'
    : 'multi_city';
}

/** What a journey's row must show, since the card's header doesn't say it. */
export type JourneyDifferences = Record<'date' | 'origin' | 'destination', boolean>;

/** A city with several airports asks for none of them in particular. */
function askedCodeOf(place: string, codes: readonly string[] = []) {
  return codes.length === 1 ? codes[0] : codes.find((code) => code === place.toUpperCase());
}

export const flightJourneyDifferences = (
  offer: FlightOffer,
  search: FlightSearch,
  headerShowsDates: boolean,
): JourneyDifferences[] =>
  offer.journeys.map((journey, index) => {
    const asked = search.journeys[index];
    if (!asked) return { date: true, origin: true, destination: true };
    const isInHeader = headerShowsDates && (index === 0 || index === search.journeys.length - 1);
    const differs = (end: 'origin' | 'destination') =>
      journey[end].iata !== askedCodeOf(asked[end], search.searchedAirports[index]?.[end]);
    return {
      date: !isInHeader || journey.departLocal.slice(0, 10) !== asked.date,
      origin: differs('origin'),
      destination: differs('destination'),
    };
  });

export const flightJourneyRow = (journey: FlightJourney, index: number, locale: string) => ({
  key: `${index}:${journey.departLocal}`,
  originCode: journey.origin.iata,
  destinationCode: journey.destination.iata,
  departClock: airportTimeText(journey.departLocal, locale),
  arriveClock: airportTimeText(journey.arriveLocal, locale),
  dayOffset: daysBetween(journey.departLocal, journey.arriveLocal),
  departDate: airportDayText(journey.departLocal, locale),
  airlineName: airlineNamesOf([journey]),
  flightNumbers: journey.segments
    .map(({ marketing, flightNumber }) => `${marketing.iata} ${flightNumber}`)
    .join(', '),
  stops: journey.stops,
  firstStop: journey.layovers[0] ?? null,
  durationMin: journey.durationMin,
});
export type JourneyRow = ReturnType<typeof flightJourneyRow>;
