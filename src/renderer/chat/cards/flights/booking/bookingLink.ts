import type { FlightSearch } from '../../../../../card-formats/flights/flightSearch.ts';
import type { FlightJourney } from '../../../../../card-formats/flights/journey.ts';
import type { FlightOffer } from '../../../../../card-formats/flights/offer.ts';
import { outsideAddresses } from '../../../../../foundation/model/addresses/outsideAddresses.ts';
import type { Checkout } from '../../../../client/lookups/airlineCheckoutLinks.ts';
import type { BookLinkRequest } from '../../actions/useTravelCardActions.ts';
import { flightAirlineLinkOf } from './airlineSites.ts';

export interface BookedOffer {
  offer: FlightOffer;
  search: FlightSearch;
  /** Address at which the offer is sold, if the card names one. */
  handoffUrl?: string | undefined;
}

const REPORTED_STATES = {
  idle: 'not_requested',
  resolving: 'pending',
  failed: 'failed',
  rate_limited: 'failed',
  unavailable: 'unavailable',
  not_resolvable: 'unavailable',
  separate_tickets: 'unavailable',
  no_match: 'unavailable',
} as const;

/** The search site knows no journey that changes airports on the way. */
const isSearchLeg = ({ segments }: FlightJourney) =>
  segments.slice(1).every(({ origin }, index) => origin.iata === segments[index]?.destination.iata);

function searchAddressOf({ offer, search: { passengers } }: BookedOffer): string {
  const query = new URLSearchParams([
    ...offer.journeys.map(({ origin, destination, departLocal, segments }) => [
      'leg',
      [
        origin.iata,
        destination.iata,
        departLocal.slice(0, 10),
        ...segments.map((each) => each.marketing.iata + each.flightNumber),
      ].join('.'),
    ]),
    ['adults', String(passengers.adults)],
    ['children', String(passengers.children)],
    ['infants', String(passengers.infantsOnLap)],
    ['cabin', offer.fare.cabin],
    ['currency', offer.price.total.currency],
  ]);
  return `${outsideAddresses.flightSearch}?${query}`;
}

/** The link that gets the user closest to paying. A checkout link that isn't ready never holds up the booking. */
export function flightBookingLinkOf(booked: BookedOffer, checkout: Checkout): BookLinkRequest | undefined {
  const surface = 'flight_card';
  if (checkout.phase === 'ready')
    return { url: checkout.url, surface, link: 'airline_checkout', checkout: 'ready' };
  const report = { surface, checkout: REPORTED_STATES[checkout.phase] } as const;
  if (!booked.handoffUrl && booked.offer.journeys.every(isSearchLeg))
    return { ...report, url: searchAddressOf(booked), link: 'google_flights_search' };
  const url = booked.handoffUrl ?? flightAirlineLinkOf(booked.offer)?.url;
  return url === undefined ? undefined : { ...report, url, link: 'airline_site' };
}
