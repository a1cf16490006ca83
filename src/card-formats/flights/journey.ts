import {
  type Checked,
  flag,
  listOf,
  matching,
  oneOf,
  optional,
  record,
  wholeNumberIn,
} from '../checks/checks.ts';
import { airlineCode, airportCode, localDateTime, shortText, timeZone } from '../checks/commonFields.ts';
import { FLIGHT_LIMITS as limits } from './flightLimits.ts';

const CABINS = ['economy', 'premium_economy', 'business', 'first'] as const;
export const cabin = oneOf(CABINS);

const airline = record({ iata: airlineCode, name: shortText });
const airport = record({ iata: airportCode, timeZone, name: optional(shortText), city: optional(shortText) });
const flightNumber = matching(/^\d{1,4}[A-Z]?$/);
const durationMin = wholeNumberIn(1, limits.durationMin);

const segment = record({
  marketing: airline,
  operating: optional(airline),
  flightNumber,
  operatingFlightNumber: optional(flightNumber),
  origin: airport,
  destination: airport,
  originTerminal: optional(shortText),
  destinationTerminal: optional(shortText),
  departLocal: localDateTime,
  arriveLocal: localDateTime,
  durationMin,
  aircraft: optional(shortText),
  cabin,
  overnight: optional(flag),
  lieFlat: optional(flag),
});
export type FlightSegment = Checked<typeof segment>;

/** One direction of travel. A plane may also stop within a segment, so stops can outnumber layovers. */
export const journey = record(
  {
    segments: listOf(segment, 1, limits.segments),
    origin: airport,
    destination: airport,
    departLocal: localDateTime,
    arriveLocal: localDateTime,
    durationMin,
    layovers: listOf(record({ airport, durationMin }), 0, limits.segments - 1),
    stops: wholeNumberIn(0, limits.segments),
  },
  {
    layovers: ({ layovers, segments }) => layovers.length === segments.length - 1,
    stops: ({ stops, layovers }) => stops >= layovers.length,
  },
);
export type FlightJourney = Checked<typeof journey>;
