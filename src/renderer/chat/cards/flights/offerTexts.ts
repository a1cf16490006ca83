import type { FlightSearch } from '../../../../card-formats/flights/flightSearch.ts';
import type { FlightOffer } from '../../../../card-formats/flights/offer.ts';
import type { Texts } from '../../../../foundation/messages/texts.ts';
import { unreachable } from '../../../../foundation/errors/unreachable.ts';
import { durationText } from '../../../platform/messages/dateTexts.ts';
import { priceText } from '../travel/resultTexts.ts';
import {
  airlineNamesOf,
  airportTimeText,
  tripDatesText,
  airportDayText,
  type SearchedAirports,
} from './journeys.ts';
import { text } from './messages.ts';
import type { OfferBadge } from './offerRanks.ts';
import { flightPerPersonFare } from './offers.ts';
import type { OfferTab } from './offerTabs.ts';

export function perPersonText(
  { price }: FlightOffer,
  search: FlightSearch,
  texts: Texts,
): string | undefined {
  const fare = flightPerPersonFare(price, search.passengers);
  const form = fare?.per === 'adult' ? text.perAdult : text.perPerson;
  return fare && texts.say(form, { amount: priceText(fare.amount, texts.locale) });
}

export function offerTabLabel(
  tab: OfferTab,
  search: FlightSearch,
  tabs: readonly OfferTab[],
  texts: Texts,
): string {
  const { say, locale } = texts;
  const { kind, changes } = tab;
  const datesLabel = () =>
    tripDatesText(changes.dates ?? tab.search.journeys.map(({ date }) => date), locale);
  const varies = (what: OfferTab['kind']) => tabs.some((other) => other.kind === what);
  switch (kind) {
    case 'recommended':
      return say(text.recommended);
    case 'exact': {
      const stops = tab.offers.flatMap(({ journeys }) => journeys.map((journey) => journey.stops));
      if (varies('dates')) return datesLabel();
      if (varies('stops') && stops.length > 0) return say(text.upToStops, { stops: Math.max(...stops) });
      return say(varies('cabin') ? text[search.cabin] : text.exactMatch);
    }
    case 'dates':
      return datesLabel();
    case 'stops':
      return changes.maxStops === undefined
        ? say(text.withStops)
        : say(text.upToStops, { stops: changes.maxStops });
    case 'airports':
      return airportsChangeLabel(
        changes.airports ?? tab.search.searchedAirports,
        search.searchedAirports,
        texts,
      );
    case 'cabin':
      return say(text[changes.cabin ?? tab.search.cabin]);
    default:
      return unreachable(kind);
  }
}

function airportsChangeLabel(airports: SearchedAirports, searched: SearchedAirports, { say }: Texts): string {
  for (const [index, journey] of airports.entries()) {
    const changedCodes = (end: 'origin' | 'destination') =>
      new Set(journey[end]).symmetricDifference(new Set(searched[index]?.[end])).size > 0 &&
      journey[end].join('/');
    const [origin, destination] = [changedCodes('origin'), changedCodes('destination')];
    if (origin && destination) return `${origin}–${destination}`;
    if (destination) return say(text.toAirports, { destination });
    if (origin) return say(text.fromAirports, { origin });
  }
  return say(text.otherAirports);
}

export function offerBadgeLabel(badge: OfferBadge, texts: Texts): string {
  const { say } = texts;
  if (badge.kind === 'cheapest') return say(badge.nonstop ? text.cheapestNonstop : text.cheapest);
  if (badge.kind !== 'delta') return say(text[badge.kind]);
  const { price, durationMin } = badge;
  const pricePart =
    price &&
    say(price.minor < 0 ? text.cheaper : text.dearer, {
      amount: priceText({ ...price, minor: Math.abs(price.minor) }, texts.locale),
    });
  const timePart =
    durationMin === null
      ? null
      : say(durationMin > 0 ? text.longer : text.shorter, {
          duration: durationText(Math.abs(durationMin), texts),
        });
  return pricePart && timePart ? say(text.delta, { pricePart, timePart }) : (pricePart ?? timePart ?? '');
}

export function flightOfferAccessibleName(
  { journeys, price }: FlightOffer,
  showsDates: boolean,
  texts: Texts,
): string {
  const { say, locale } = texts;
  const named = { airline: airlineNamesOf(journeys), price: priceText(price.total, texts.locale) };
  const departures = journeys.map(
    ({ departLocal }) =>
      (showsDates ? `${airportDayText(departLocal, locale)} ` : '') + airportTimeText(departLocal, locale),
  );
  const last = departures.pop();
  if (last === undefined) return named.price;
  if (departures.length === 0) return say(text.offerName, { ...named, departs: last });
  const departs = new Intl.ListFormat(locale, { type: 'unit' }).format(departures);
  return say(text.offerNameWithReturn, { ...named, departs, returns: last });
}
