import type { CardKind } from '../resultCard.ts';
import { SAMPLE_TIME_MS, type SampleCards, travelSamples } from './travelSamples.ts';

const price = { amount: 24.5, currency: 'EUR' };

/** A small card of each kind, in normal form, for tests and the local cloud. */
export const sampleCards: SampleCards<CardKind> = {
  ...travelSamples,
  weather: {
    kind: 'weather',
    weather: {
      locationLabel: 'Lisbon',
      locationQuery: 'Lisbon',
      timeZone: 'Europe/Lisbon',
      temperatureScale: 'celsius',
      focus: 'current',
      asOfMs: SAMPLE_TIME_MS,
      attributionUrl: 'https://weather.example/',
      current: {
        conditionCode: 'clear',
        daylight: true,
        temperatureC: 24,
        apparentC: 24,
        windKph: 9,
        humidity: 0.5,
      },
      days: [{ date: '2027-03-01', conditionCode: 'clear', lowC: 14, highC: 24 }],
      hours: [],
    },
  },
  places: {
    kind: 'places',
    layout: 'list',
    places: [{ id: 'place-1', name: 'Jardim da Estrela', photos: [] }],
  },
  zell: { kind: 'zell', v: 1, zell: { view: 'profile', user: { username: 'robin', name: 'Robin Vale' } } },
  dining: {
    kind: 'dining',
    v: 1,
    provider: 'yelp',
    partySize: 2,
    date: '2027-04-12',
    time: '19:30',
    restaurants: [
      {
        id: 'restaurant-1',
        name: 'Tasca Azul',
        url: 'https://dining.example/tasca-azul',
        bookable: true,
        slots: [{ date: '2027-04-12', time: '19:45' }],
      },
    ],
  },
  shopping: {
    kind: 'shopping',
    v: 2,
    sentAtMs: SAMPLE_TIME_MS,
    products: [
      {
        title: 'Pocket atlas',
        images: [],
        variants: [
          { options: {}, offers: [{ seller: 'Alder Books', url: 'https://books.example/atlas', price }] },
        ],
      },
    ],
  },
  shipment: {
    kind: 'shipment',
    v: 1,
    merchant: { name: 'Alder Books', url: 'https://books.example/' },
    orderNumber: 'A-1042',
    stage: 'shipped',
    items: [{ title: 'Pocket atlas' }],
    site: 'books.example',
    sentAtMs: SAMPLE_TIME_MS,
  },
  purchase: {
    kind: 'purchase',
    v: 1,
    orderId: 'order-1',
    outcome: 'placed',
    total: price,
    chargedAtMs: SAMPLE_TIME_MS,
  },
};
