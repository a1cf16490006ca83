import type { FlightSearch } from '../../../card-formats/flights/flightSearch.ts';
import type { FlightJourney, FlightSegment } from '../../../card-formats/flights/journey.ts';
import type { FlightOffer } from '../../../card-formats/flights/offer.ts';
import { DAY_MS, HOUR_MS, MINUTE_MS } from '../../../foundation/timing/durations.ts';

/** The offsets are those of summer, which is near enough for flights that nobody boards. */
const AIRPORTS = {
  BRS: { city: 'Bristol', name: 'Bristol Airport', timeZone: 'Europe/London', offsetHours: 1 },
  CWL: { city: 'Cardiff', name: 'Cardiff Airport', timeZone: 'Europe/London', offsetHours: 1 },
  OPO: { city: 'Porto', name: 'Porto Airport', timeZone: 'Europe/Lisbon', offsetHours: 1 },
  MAD: { city: 'Madrid', name: 'Madrid Barajas', timeZone: 'Europe/Madrid', offsetHours: 2 },
  HND: { city: 'Tokyo', name: 'Tokyo Haneda', timeZone: 'Asia/Tokyo', offsetHours: 9 },
  HNL: { city: 'Honolulu', name: 'Honolulu Airport', timeZone: 'Pacific/Honolulu', offsetHours: -10 },
};
export type AirportCode = keyof typeof AIRPORTS;

export const HERON = { iata: 'ZZ', name: 'Heron Air' };
export const SWIFT = { iata: 'Q0', name: 'Swiftwing' };
export const PETREL = { iata: 'P0', name: 'Petrel Airways' };

const LAYOVER_MIN = 65;

export const dateIn = (days: number, nowMs: number): string =>
  new Date(nowMs + days * DAY_MS).toISOString().slice(0, 10);

function airportOf(iata: AirportCode) {
  const { city, name, timeZone } = AIRPORTS[iata];
  return { iata, city, name, timeZone };
}

const localAt = (atMs: number, code: AirportCode) =>
  new Date(atMs + AIRPORTS[code].offsetHours * HOUR_MS).toISOString().slice(0, 16);

/** Each hop is where it lands, and after how many minutes. */
export function journeyOf(
  marketing: FlightSegment['marketing'],
  start: AirportCode,
  departLocal: string,
  ...hops: [AirportCode, number][]
): FlightJourney {
  const startMs = Date.parse(`${departLocal}Z`) - AIRPORTS[start].offsetHours * HOUR_MS;
  const segments: FlightSegment[] = [];
  let [from, arriveMs] = [start, startMs];
  for (const [to, durationMin] of hops) {
    const departMs = segments.length === 0 ? startMs : arriveMs + LAYOVER_MIN * MINUTE_MS;
    arriveMs = departMs + durationMin * MINUTE_MS;
    segments.push({
      marketing,
      flightNumber: String(100 + ((departMs / MINUTE_MS) % 887)),
      origin: airportOf(from),
      destination: airportOf(to),
      departLocal: localAt(departMs, from),
      arriveLocal: localAt(arriveMs, to),
      durationMin,
      cabin: 'economy',
    });
    from = to;
  }
  const layovers = segments.slice(1).map(({ origin }) => ({ airport: origin, durationMin: LAYOVER_MIN }));
  return {
    segments,
    origin: airportOf(start),
    destination: airportOf(from),
    departLocal,
    arriveLocal: localAt(arriveMs, from),
    durationMin: (arriveMs - startMs) / MINUTE_MS,
    layovers,
    stops: layovers.length,
  };
}

type Fare = FlightOffer['fare'];
const fareOf = (name: string, flexibility: Fare['flexibility'], carryOn: number, checked: number): Fare => ({
  name,
  cabin: 'economy',
  flexibility,
  bags: [{ passengerType: 'adult', carryOn, checked }],
});

export const FARES = {
  light: fareOf('Light', { refund: 'not_allowed', change: 'not_allowed' }, 0, 0),
  standard: fareOf('Standard', { refund: 'not_allowed', change: 'fee' }, 1, 0),
  flex: fareOf('Flex', { refund: 'free', change: 'free' }, 1, 1),
};

export function priceOf(minor: number, currency = 'GBP'): FlightOffer['price'] {
  const taxes = Math.round(minor / 500) * 100;
  return {
    total: { minor, currency },
    base: { minor: minor - taxes, currency },
    taxes: { minor: taxes, currency },
    perPassenger: [],
  };
}

export const offerOf = (
  nowMs: number,
  offer: Pick<FlightOffer, 'id' | 'journeys' | 'price'> & Partial<FlightOffer>,
): FlightOffer => ({
  fare: FARES.standard,
  provenance: { source: 'airline' },
  priceCheck: { verdict: 'matched', otherSource: 'agency', checkedAtMs: nowMs },
  bookability: 'bookable',
  labels: [],
  ...offer,
});

/** The search that finds these journeys. */
export const flightSearchFor = (
  journeys: readonly FlightJourney[],
  adults: number,
  nowMs: number,
): FlightSearch => ({
  journeys: journeys.map(({ origin, destination, departLocal }) => ({
    origin: origin.iata,
    destination: destination.iata,
    date: departLocal.slice(0, 10),
  })),
  searchedAirports: journeys.map(({ origin, destination }) => ({
    origin: [origin.iata],
    destination: [destination.iata],
  })),
  passengers: { adults, children: 0, infantsOnLap: 0 },
  cabin: 'economy',
  searchedAtMs: nowMs,
  sources: ['airline', 'agency'],
});
