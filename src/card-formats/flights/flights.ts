import {
  areDistinct,
  distinctBy,
  exactly,
  listOf,
  oneOf,
  optional,
  type ReadBy,
  readerOf,
  record,
  where,
} from '../checks/checks.ts';
import { cardId, epochMs, followUp, localDate, shortText, webAddress } from '../checks/commonFields.ts';
import { isInCurrencyOf, travelMoney } from '../money/money.ts';
import { FLIGHT_LIMITS as limits } from './flightLimits.ts';
import { type FlightSearch, flightSearch, maxStops, searchedAirports } from './flightSearch.ts';
import { cabin } from './journey.ts';
import { type FlightOffer, offer, offersUpTo } from './offer.ts';

const group = record({
  ref: cardId,
  kind: oneOf(['exact', 'dates', 'stops', 'airports', 'cabin']),
  offerIds: listOf(cardId, 1, limits.offers),
  search: flightSearch,
  /** What sets the group apart from the search that was asked for. */
  changes: record({
    dates: optional(listOf(localDate, 1, limits.journeys)),
    maxStops: optional(maxStops),
    airports: optional(searchedAirports),
    cabin: optional(cabin),
  }),
});

/** Dates and airports may differ from those searched; the views point that out, journey by journey. */
const answers = (search: FlightSearch, { journeys }: FlightOffer) =>
  journeys.length === search.journeys.length;

const areOffered = (ids: string[], offers: FlightOffer[]) =>
  areDistinct(ids) && ids.every((id) => offers.some((each) => each.id === id));

export const readFlightsCard = readerOf(
  {
    kind: exactly('flights'),
    v: exactly(1),
    search: flightSearch,
    offers: offersUpTo(limits.offers),
    groups: where(
      distinctBy('ref', listOf(group, 1, limits.groups)),
      (groups) => groups.filter(({ kind }) => kind === 'exact').length <= 1,
    ),
    recommended: optional(listOf(cardId, 1, limits.recommended)),
    followUps: optional(listOf(followUp, 0, limits.followUps)),
  },
  {
    offers: ({ offers, search }) => offers.every((each) => answers(search, each)),
    groups({ groups, offers }) {
      const ids = groups.flatMap(({ offerIds }) => offerIds);
      return ids.length === offers.length && areOffered(ids, offers);
    },
    recommended: ({ recommended = [], offers }) => areOffered(recommended, offers),
  },
);
export type FlightsCard = ReadBy<typeof readFlightsCard>;

export const readFlightDetailCard = readerOf(
  {
    kind: exactly('flight_detail'),
    v: exactly(1),
    search: flightSearch,
    offer,
    reprice: oneOf(['confirmed', 'changed', 'at_checkout', 'expired', 'failed']),
    previousTotal: optional(travelMoney),
    fareOptions: optional(offersUpTo(limits.fareOptions)),
    /** Address at which users book the offer themselves. */
    handoff: optional(record({ url: webAddress, seller: shortText })),
    cheaperOption: optional(offer),
    checkedAtMs: epochMs,
  },
  {
    offer: (card) => answers(card.search, card.offer),
    reprice: (card) => card.reprice !== 'at_checkout' || card.offer.bookability === 'handoff',
    previousTotal: (card) =>
      (card.previousTotal !== undefined) === (card.reprice === 'changed') &&
      isInCurrencyOf(card.offer.price.total, card.previousTotal),
    fareOptions: ({ fareOptions = [], search }) => fareOptions.every((each) => answers(search, each)),
    handoff: (card) => card.handoff === undefined || card.offer.bookability === 'handoff',
    cheaperOption: ({ cheaperOption: cheaper, offer: own, search, reprice }) =>
      cheaper === undefined ||
      (reprice === 'changed' &&
        cheaper.id !== own.id &&
        answers(search, cheaper) &&
        isInCurrencyOf(own.price.total, cheaper.price.total) &&
        cheaper.price.total.minor < own.price.total.minor),
  },
);
export type FlightDetailCard = ReadBy<typeof readFlightDetailCard>;
