import type { PlaceRecord } from '../../card-formats/places/places.ts';
import { type GeoBounds, wrapped } from '../../foundation/mapProjection.ts';
import { DAY_MS, HOUR_MS } from '../../foundation/timing/durations.ts';
import { diceOf } from '../pictures/dice.ts';
import type { PictureAddress } from '../pictures/pictures.ts';

type Kind = NonNullable<PlaceRecord['category']>['kind'];

export const OLD_TOWN: GeoBounds = {
  southWest: { latitude: 38.7035, longitude: -9.17 },
  northEast: { latitude: 38.7165, longitude: -9.122 },
};

const DAYS = ['Monday', 'Tuesday', 'Wednesday', 'Thursday', 'Friday', 'Saturday', 'Sunday'];
const STREETS = [
  'Rua das Gaivotas',
  'Travessa do Sal',
  'Largo da Fonte',
  'Rua dos Remos',
  'Calçada do Farol',
];
export const PEOPLE = ['Inês M.', 'Tomás R.', 'Mira H.', 'Joana P.', 'Rhys H.'];

/** Name, kind, type, and the hours at which it opens and closes. */
const SIGHTS: readonly (readonly [string, Kind, string, number, number])[] = [
  ['The Harbour Table', 'food', 'restaurant', 12, 23],
  ['Jardim das Oliveiras', 'outdoors', 'park', 0, 24],
  ['Museum of Tiles', 'arts', 'museum', 10, 18],
  ['Café Andorinha', 'sweets', 'cafe', 8, 19],
  ['Gull & Anchor', 'nightlife', 'bar', 18, 26],
  ['Torre do Vento', 'landmark', 'tower', 9, 20],
  ['Alder Books', 'shopping', 'book_store', 10, 20],
  ['Padaria do Largo', 'sweets', 'bakery', 7, 15],
  ['Tasca Azul', 'food', 'restaurant', 12, 22],
  ['Galeria Maré', 'arts', 'art_gallery', 11, 19],
  ['Miradouro da Lua', 'outdoors', 'viewpoint', 0, 24],
  ['Gelados Neve', 'sweets', 'ice_cream_shop', 12, 23],
  ['Cinema Estrela', 'arts', 'movie_theater', 14, 24],
  ['Mercado do Sal', 'shopping', 'market', 7, 14],
  ['O Farol', 'nightlife', 'bar', 20, 27],
  ['Arco dos Remos', 'landmark', 'monument', 0, 24],
  ['Sardinha & Limão', 'food', 'restaurant', 12, 23],
  ['Parque das Garças', 'outdoors', 'park', 7, 21],
  ['Casa do Chá', 'sweets', 'coffee_shop', 9, 18],
  ['Forno Velho', 'food', 'restaurant', 18, 23],
];

const idOf = (name: string) => name.toLowerCase().replace(/[^a-z]+/g, '-');

/** Whether a search of the map can have found it. */
export const isInTown = (placeId: string): boolean => SIGHTS.some(([name]) => idOf(name) === placeId);

const clockText = (hour: number) => `${hour % 12 || 12}:00 ${hour % 24 < 12 ? 'AM' : 'PM'}`;

function hoursOf(opens: number, closes: number, nowMs: number): PlaceRecord['openingHours'] {
  const isAllDay = closes - opens === 24;
  const times = isAllDay ? 'Open 24 hours' : `${clockText(opens)} – ${clockText(closes)}`;
  const next = (hour: number) => nowMs + (wrapped(hour * HOUR_MS - nowMs, DAY_MS) || DAY_MS);
  return {
    weekdayDescriptions: DAYS.map((day) => `${day}: ${times}`),
    ...(!isAllDay && { nextOpenTimeMs: next(opens), nextCloseTimeMs: next(closes) }),
  };
}

/** Spreads `count` places evenly over the area. The same area always has the same places. */
export function placesIn(
  area: GeoBounds,
  count: number,
  { picture, nowMs }: { picture: PictureAddress; nowMs: number },
): PlaceRecord[] {
  const { southWest, northEast } = area;
  const dice = diceOf(JSON.stringify([southWest.latitude, southWest.longitude]));
  const first = area === OLD_TOWN ? 0 : dice.between(1, SIGHTS.length - 1);
  return [...SIGHTS, ...SIGHTS]
    .slice(first, first + count)
    .map(([name, kind, type, opens, closes], index) => {
      const id = idOf(name);
      const within = (step: number) => 0.1 + 0.8 * ((0.5 + step * index) % 1);
      const east =
        southWest.longitude + within(0.7549) * wrapped(northEast.longitude - southWest.longitude, 360);
      const isServed = kind === 'food' || kind === 'sweets';
      return {
        id,
        name,
        address: `${dice.pick(STREETS)} ${dice.between(1, 120)}, Lisboa`,
        phone: `+351 21 000 0${dice.between(100, 999)}`,
        rating: dice.between(38, 49) / 10,
        ratingCount: dice.between(40, 2400),
        ...((isServed || kind === 'nightlife') && { priceLevel: dice.between(1, 3) }),
        openingHours: hoursOf(opens, closes, nowMs),
        utcOffsetMinutes: 0,
        location: {
          latitude: southWest.latitude + within(0.5698) * (northEast.latitude - southWest.latitude),
          longitude: wrapped(east + 180, 360) - 180,
        },
        mapsUrl: `https://places.example/${id}`,
        websiteUrl: `https://${id}.example/`,
        category: { kind, type },
        photos: [
          {
            url: picture(
              isServed ? 'dish' : kind === 'outdoors' || kind === 'landmark' ? 'landscape' : 'hotel',
              name,
            ),
            authors:
              index % 3 === 1
                ? [{ name: dice.pick(PEOPLE), profileUrl: 'https://places.example/people' }]
                : [],
          },
        ],
        attributions: [{ name: 'Town Guide' }],
      };
    });
}
