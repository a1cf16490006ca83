import type { FlightsCard } from '../../../card-formats/flights/flights.ts';
import type { FlightJourney } from '../../../card-formats/flights/journey.ts';
import type { FlightOffer } from '../../../card-formats/flights/offer.ts';
import { HOUR_MS } from '../../../foundation/timing/durations.ts';
import type { Scene, Shown } from '../showcase.ts';
import {
  type AirportCode,
  dateIn,
  FARES,
  HERON,
  journeyOf,
  offerOf,
  PETREL,
  priceOf,
  SWIFT,
  flightSearchFor,
} from './timetable.ts';

type Group = Pick<FlightsCard['groups'][number], 'kind' | 'changes'> & { offers: FlightOffer[] };

/** The first group is the search that was asked for. */
function cardOf(groups: [Group, ...Group[]], adults: number, nowMs: number): FlightsCard {
  const searchOf = ({ offers }: Group) => flightSearchFor(offers[0]?.journeys ?? [], adults, nowMs);
  return {
    kind: 'flights',
    v: 1,
    search: searchOf(groups[0]),
    offers: groups.flatMap(({ offers }) => offers),
    groups: groups.map((group) => ({
      ref: group.kind,
      kind: group.kind,
      changes: group.changes,
      offerIds: group.offers.map(({ id }) => id),
      search: searchOf(group),
    })),
  };
}

const exactly = (offers: FlightOffer[]): Group => ({ kind: 'exact', changes: {}, offers });

export function portoOffersOf(nowMs: number, from: AirportCode = 'BRS', inDays = 21): FlightOffer[] {
  const at = (time: string) => `${dateIn(inDays, nowMs)}T${time}`;
  const nonstop = (airline: typeof HERON, time: string, minutes = 140) =>
    journeyOf(airline, from, at(time), ['OPO', minutes]);
  const byMadrid = (time: string) => journeyOf(PETREL, from, at(time), ['MAD', 135], ['OPO', 70]);
  const offer = (journey: FlightJourney, pounds: number, more: Partial<FlightOffer> = {}) =>
    offerOf(nowMs, {
      id: `${from}-OPO-${journey.departLocal}`,
      journeys: [journey],
      price: priceOf((pounds + (inDays - 21) * 9) * 100),
      ...more,
    });
  const alternate = {
    id: `${from}-OPO-${at('18:05')}-agency`,
    fare: FARES.light,
    price: { ...priceOf(7900), sellerMayAddFees: true },
    provenance: { source: 'agency' },
    bookability: 'handoff' as const,
  };
  return [
    offer(nonstop(HERON, '07:15'), 64, { labels: ['best'] }),
    offer(byMadrid('12:40'), 49, { fare: FARES.light, seatsLeft: 3 }),
    offer(nonstop(SWIFT, '18:05', 130), 88, { alternate }),
    offer(nonstop(HERON, '10:50'), 132, { fare: FARES.flex }),
    offer(nonstop(SWIFT, '22:25'), 71, { bookability: 'handoff' }),
    offer(byMadrid('06:10'), 83),
    offer(nonstop(HERON, '15:30'), 104),
  ];
}

function oneWayCardOf(nowMs: number): FlightsCard {
  const dayBefore = portoOffersOf(nowMs, 'BRS', 20).filter(({ journeys }) => journeys[0]?.stops === 0);
  const card = cardOf(
    [
      exactly(portoOffersOf(nowMs)),
      { kind: 'dates', changes: { dates: [dateIn(20, nowMs)] }, offers: dayBefore },
    ],
    1,
    nowMs,
  );
  return {
    ...card,
    search: { ...card.search, skippedAirports: [{ origin: ['CWL'], destination: [] }] },
    followUps: [{ label: 'Add a return', prompt: 'Find a return flight a week later' }],
  };
}

function returnCardOf(nowMs: number): FlightsCard {
  const offers = portoOffersOf(nowMs)
    .slice(0, 3)
    .map(({ id, journeys, labels, price }, index) =>
      offerOf(nowMs, {
        id: `${id}-return`,
        labels,
        journeys: [
          ...journeys,
          journeyOf(HERON, 'OPO', `${dateIn(28, nowMs)}T1${index * 3}:20`, ['BRS', 135]),
        ],
        price: priceOf(price.total.minor * 2),
      }),
    );
  return cardOf([exactly(offers)], 1, nowMs);
}

/** Across the date line, in a currency without cents, with names as long as a card may have them. */
function oddCardOf(nowMs: number): FlightsCard {
  const offers = [HERON, { ...SWIFT, name: 'W'.repeat(200) }].map((airline, index) =>
    offerOf(nowMs, {
      id: `HND-HNL-${index}`,
      journeys: [journeyOf(airline, 'HND', `${dateIn(21, nowMs)}T0${index}:55`, ['HNL', 425])],
      price: priceOf(98_400 * 1000 ** index, 'JPY'),
      fare: {
        name: airline.name,
        cabin: 'economy',
        flexibility: { refund: 'unknown', change: 'unknown' },
        bags: [],
      },
    }),
  );
  return cardOf([exactly(offers)], 1, nowMs);
}

export function flightsShown({ nowMs, variant }: Scene): Shown<'flights'> {
  const only = (offers: FlightOffer[]) => cardOf([exactly(offers)], 1, nowMs);
  const line = 'Heron Air, Bristol to Porto at 07:15, £64';
  switch (variant) {
    case 'return':
      return {
        lead: 'These come back a week later:',
        line: 'Heron Air both ways, £128',
        card: returnCardOf(nowMs),
      };
    case 'odd':
      return { line: 'Heron Air, Tokyo to Honolulu, ¥98,400', card: oddCardOf(nowMs) };
    case 'cardiff':
      return {
        line: 'Heron Air, Cardiff to Porto at 07:15, £64',
        card: only(portoOffersOf(nowMs, 'CWL').slice(0, 2)),
      };
    case 'single':
      return { line, card: only(portoOffersOf(nowMs).slice(0, 1)) };
    case 'stale':
      return { line, card: oneWayCardOf(nowMs - HOUR_MS) };
    default:
      return {
        lead: 'The morning flight is the best mix of price and time:',
        line,
        card: oneWayCardOf(nowMs),
      };
  }
}
