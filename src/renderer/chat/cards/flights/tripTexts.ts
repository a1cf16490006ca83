import type { FlightSearch } from '../../../../card-formats/flights/flightSearch.ts';
import type { FlightJourney } from '../../../../card-formats/flights/journey.ts';
import type { FlightOffer } from '../../../../card-formats/flights/offer.ts';
import type { Texts } from '../../../../foundation/messages/texts.ts';
import { durationText } from '../../../platform/messages/dateTexts.ts';
import {
  airlineNamesOf,
  airportTimeText,
  tripDatesText,
  airportDayText,
  type JourneyRow,
  placeNameOf,
  type SearchedAirports,
  tripKindOf,
} from './journeys.ts';
import { text } from './messages.ts';
import { travelerCountOf } from './offers.ts';

export function stopsAndDurationText({ stops, firstStop, durationMin }: JourneyRow, texts: Texts): string {
  const stopsText =
    stops === 1 && firstStop
      ? texts.say(text.stopIn, { place: placeNameOf(firstStop.airport) })
      : texts.say(text.stops, { stops });
  return `${stopsText} · ${durationText(durationMin, texts)}`;
}

export function routeTitleOf(
  journeys: readonly FlightJourney[],
  searched: SearchedAirports,
  { say }: Texts,
): string {
  const kind = tripKindOf(journeys, searched);
  const stretches = kind === 'multi_city' ? journeys : journeys.slice(0, 1);
  const form = kind === 'round_trip' ? text.routeAndBack : text.route;
  return stretches
    .map(({ origin, destination }) =>
      say(form, { origin: placeNameOf(origin), destination: placeNameOf(destination) }),
    )
    .join(' · ');
}

export const tripMetaOf = (
  dates: readonly string[],
  { passengers }: FlightSearch,
  { say, locale }: Texts,
): string =>
  say(text.datesAndTravelers, { dates: tripDatesText(dates, locale), count: travelerCountOf(passengers) });

/** The whole trip in one sentence. */
export function tripText(
  { journeys }: FlightOffer,
  searched: SearchedAirports,
  { say, locale }: Texts,
): string {
  const flights = journeys
    .map(({ origin, destination, departLocal }) =>
      say(text.journey, {
        origin: origin.iata,
        destination: destination.iata,
        date: airportDayText(departLocal, locale),
        time: airportTimeText(departLocal, locale),
      }),
    )
    .reduce((joined, next) => say(text.journeysJoined, { joined, next }));
  return say(text[tripKindOf(journeys, searched)], { airlines: airlineNamesOf(journeys), flights });
}
