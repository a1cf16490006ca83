import { expect, test, vi } from 'vitest';
import { sampleCards } from '../../../../card-formats/samples/sampleCards.ts';
import type { TranscriptEntry } from '../../../../card-formats/transcriptEntry.ts';
import { estimateCardHeight } from '../../plane/estimates/cards/estimateCardHeight.ts';
import { prompt, reply, sent } from '../../rows/testing/sampleEntries.ts';
import { partsOfKind } from '../cardKinds.ts';
import { cardModeOf, isCardSuperseded } from './cardFacts.ts';
import { cardStackOf } from './cardStack.ts';
import { cardFactsOf } from './findCardFacts.ts';

const { shipment, weather, purchase } = sampleCards;
const withCards = (id: string, ...cards: object[]) =>
  sent(id, {
    type: 'text',
    content: 'Look:\n\n- one',
    cards: { start: 7, items: cards.map((card) => ({ card })) },
  });

test.each([
  ['a drawn kind', [weather], 'Look:'],
  ['shipments', [shipment, shipment], 'Look:'],
  ['a kind without a view among them', [weather, purchase], undefined],
  ['a shipment among others', [weather, shipment], undefined],
])('cards take the place of the list only if all are drawn: %s', (_, cards, lead) => {
  expect(cardStackOf(withCards('a', ...cards))?.lead).toBe(lead);
});

test('a later card about the same order supersedes just that one, and other news changes nothing', () => {
  const entries = [withCards('a', { ...shipment, orderNumber: 'B-7' }, shipment), withCards('b', shipment)];
  const facts = cardFactsOf(entries, undefined);
  expect([
    isCardSuperseded(facts, 'a', 0),
    isCardSuperseded(facts, 'a', 1),
    isCardSuperseded(facts, 'b', 0),
  ]).toEqual([false, true, false]);
  expect(cardFactsOf([...entries, reply('c'), withCards('d', weather)], undefined, facts)).toBe(facts);
});

test('flights are settled once their travelers are asked for, and once they are booked', () => {
  const { flights, flight_detail: detail, flight_travelers: travelers } = sampleCards;
  const isSettled = (...later: TranscriptEntry[]) => {
    const facts = cardFactsOf([withCards('list', flights), withCards('detail', detail), ...later], undefined);
    return ['list', 'detail'].map((id) => isCardSuperseded(facts, id, 0));
  };
  expect(isSettled(withCards('a', { ...travelers, offerId: 'another' }))).toEqual([false, false]);
  expect(isSettled(withCards('a', { ...travelers, offerId: detail.offer.id }))).toEqual([false, true]);
  const flexible = { ...detail, fareOptions: [detail.offer, { ...detail.offer, id: 'flexible' }] };
  const chosen = [withCards('fares', flexible), withCards('a', { ...travelers, offerId: 'flexible' })];
  expect(isCardSuperseded(cardFactsOf(chosen, undefined), 'fares', 0)).toBe(true);

  const booked = flights.offers[0]!.journeys.map(({ origin, destination, departLocal, arriveLocal }) => ({
    flightNumber: 'ZZ412',
    origin: origin.iata,
    destination: destination.iata,
    departsAt: departLocal,
    arrivesAt: arriveLocal,
    durationMinutes: 180,
  }));
  const order = { orderId: 'o', merchant: { name: 'Heron Air' }, flights: booked };
  const ordered = sent('order', { type: 'widget', widget: { order } });
  const paid = (outcome: string) => withCards('paid', { ...purchase, orderId: 'o', outcome });
  expect(isSettled(ordered, paid('failed'))[0]).toBe(false);
  expect(isSettled(ordered, paid('placed'))[0]).toBe(true);

  const again = cardFactsOf([ordered, paid('placed'), withCards('again', flights)], undefined);
  expect(isCardSuperseded(again, 'again', 0)).toBe(false);
});

test('a draft is replaced by the next post, unless that says what became of it', () => {
  const author = { username: 'ada', name: 'Ada' };
  const view = (text: string, state: string) => ({
    ...sampleCards.zell,
    zell: { view: 'draft', state, draft: { type: 'post', text, author } },
  });
  const cards = [view('One', 'draft'), view('Two', 'draft'), view('Two', 'sent'), view('Three', 'draft')];
  const facts = cardFactsOf([withCards('a', ...cards)], undefined);
  expect(cards.map((_, index) => isCardSuperseded(facts, 'a', index))).toEqual([true, false, false, false]);
});

test('a card that answers somebody else takes no actions', () => {
  const theirs = prompt('theirs', { fromUser: { authId: 'them', name: 'Rhys' } });
  const entries = [prompt('mine'), withCards('a', weather), theirs, withCards('b', weather)];
  const facts = cardFactsOf(entries, { viewerAuthId: 'me', viewerIsOwner: true });
  expect([cardModeOf(facts, 'a', true), cardModeOf(facts, 'b', true)]).toEqual(['ask', 'inert']);
});

test('an estimate that throws does not take the conversation down', () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  vi.spyOn(partsOfKind('weather')!, 'height').mockImplementation(() => JSON.parse('odd'));
  expect(estimateCardHeight(weather, { widthPx: 640, nowMs: 0, mode: 'ask', isSuperseded: false })).toBe(0);
});
