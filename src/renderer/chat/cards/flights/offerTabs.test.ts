import { expect, test } from 'vitest';
import type { FlightsCard } from '../../../../card-formats/flights/flights.ts';
import type { FlightOffer } from '../../../../card-formats/flights/offer.ts';
import { sampleCards } from '../../../../card-formats/samples/sampleCards.ts';
import { texts } from '../../../platform/messages/activeCatalog.ts';
import { flightOfferTabsOf } from './offerTabs.ts';
import { offerBadgeLabel } from './offerTexts.ts';

const { offer: sample, search } = sampleCards.flight_detail;

const offer = (id: string, euros: number, durationMin = 180, stops = 0): FlightOffer => ({
  ...sample,
  id,
  labels: id === 'best' ? ['best'] : [],
  price: { total: { minor: euros * 100, currency: 'EUR' }, perPassenger: [] },
  journeys: sample.journeys.map((journey) => ({ ...journey, durationMin, stops })),
});

const cardOf = (...groups: FlightOffer[][]): FlightsCard => ({
  ...sampleCards.flights,
  offers: groups.flat(),
  groups: groups.map((offers, index) => ({
    ref: `group-${index}`,
    kind: index === 0 ? 'exact' : 'dates',
    offerIds: offers.map(({ id }) => id),
    search,
    changes: {},
  })),
});

const labelsOf = (card: FlightsCard) =>
  flightOfferTabsOf(card).tabs.flatMap(({ badges }) =>
    [...badges].map(([id, badge]) => `${id}: ${offerBadgeLabel(badge, texts.get())}`),
  );

test.each([
  ['there is a single offer', cardOf([offer('a', 50)]), []],
  ['the best is also the cheapest', cardOf([offer('best', 50), offer('b', 60)]), ['best: Best']],
  [
    'there are three different winners',
    cardOf([offer('best', 60), offer('b', 50, 300, 1), offer('c', 90, 170)]),
    ['best: Best', 'b: Cheapest', 'c: Fastest'],
  ],
  [
    'the cheapest is on another tab',
    cardOf([offer('best', 70), offer('b', 60)], [offer('c', 50, 215, 1)]),
    ['best: Best', 'b: Cheapest nonstop', 'c: €20 less, 35 min longer'],
  ],
])('the badges when %s', (_, card, labels) => expect(labelsOf(card)).toEqual(labels));

test('an offer with a badge moves up to the first page, and none is lost', () => {
  const card = cardOf([
    ...Array.from('abcde').map((id) => offer(id, 90)),
    offer('cheap', 10),
    offer('best', 50),
  ]);
  expect(
    flightOfferTabsOf(card)
      .tabs[0]?.offers.map(({ id }) => id)
      .join(' '),
  ).toBe('a b c cheap best d e');
});

test('recommended offers make the first tab, unless none of them exists', () => {
  const card = cardOf([offer('a', 1), offer('b', 2)]);
  expect(flightOfferTabsOf({ ...card, recommended: ['b'] }).defaultTabId).toBe('recommended');
  expect(flightOfferTabsOf({ ...card, recommended: ['z'] }).defaultTabId).toBe('group-0');
});
