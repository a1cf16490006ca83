import { PLACES_LIMITS, type PlaceRecord } from '../../card-formats/places/places.ts';
import type { Scene, Shown } from '../cards/showcase.ts';
import { OLD_TOWN, placesIn } from './town.ts';

const LONG = 'Wide words without end '.repeat(9).slice(0, 200);

/** A place with as little data as possible, and one with as much. */
const ODD_PLACES: PlaceRecord[] = [
  { id: 'bare', name: 'مقهى الميناء', photos: [] },
  {
    id: '"long"]',
    name: 'W'.repeat(200),
    address: LONG,
    rating: 0,
    ratingCount: Number.MAX_SAFE_INTEGER,
    categoryNames: [LONG],
    openingHours: {
      weekdayDescriptions: [LONG, 'Monday: by appointment'],
      openNow: false,
      nextOpenTimeMs: 8.64e15,
    },
    utcOffsetMinutes: 1080,
    location: OLD_TOWN.northEast,
    photos: [{ url: 'https://places.example/gone.png', authors: [{ name: LONG }] }],
  },
];

/** The variant may hold a count, and the words `list`, `google`, `mapbox` and `odd`. */
export function shownPlaces(scene: Scene): Shown<'places'> {
  const words = scene.variant.split(' ');
  const count = Number(/\d+/.exec(scene.variant)?.[0] ?? 8);
  const places = [...(words.includes('odd') ? ODD_PLACES : []), ...placesIn(OLD_TOWN, count, scene)].slice(
    0,
    PLACES_LIMITS.places,
  );
  return {
    lead: 'These are worth a stop in the old town:',
    line: places.map(({ name }) => name).join(', '),
    card: {
      kind: 'places',
      provider: (['google', 'mapbox'] as const).find((each) => words.includes(each)) ?? 'yelp',
      layout: words.includes('list') ? 'list' : 'carousel',
      places,
      search: { query: 'Things to do in Lisbon', area: OLD_TOWN },
    },
  };
}
