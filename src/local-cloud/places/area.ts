import type { HandlerContext } from '@connectrpc/connect';
import type { PlaceDetails } from '../../card-formats/places/placeDetails.ts';
import type { PlacesCard } from '../../card-formats/places/places.ts';
import { worldPointOf } from '../../foundation/mapProjection.ts';
import { DAY_MS } from '../../foundation/timing/durations.ts';
import {
  CardLookupsMethods,
  OrvoBotPlaceDetailsOutcome as DetailsOutcome,
  OrvoBotPlacesAreaSearchOutcome as SearchOutcome,
} from '../../proto/duzaziru/v1/card_lookups_pb.js';
import { backendMethods } from '../backend/methods.ts';
import { type CardAddress, cardAt } from '../cards/cardAt.ts';
import type { CloudArea, CloudParts } from '../parts.ts';
import { diceOf } from '../pictures/dice.ts';
import { type PictureAddress, pictureAddressAt } from '../pictures/pictures.ts';
import { banksAt, PLAN_ZOOM } from '../pictures/townPlan.ts';
import { isInTown, PEOPLE, placesIn } from './town.ts';

const FOUND_PLACES = 10;
const OPINIONS = [
  'We came for half an hour and stayed until they closed. Go early, before the trams bring the crowds.',
  'Friendly people and a lovely view of the river. The steps up are steep, but worth it.',
  'A little busy at the weekend, and just right on a Tuesday.',
];

function placesCardAt(at: CardAddress, context: HandlerContext): PlacesCard | undefined {
  const card = cardAt(at, context);
  return card?.kind === 'places' ? card : undefined;
}

function isOnLand({ location }: PlacesCard['places'][number]): boolean {
  if (!location) return false;
  const { x, y } = worldPointOf(location);
  const { north, south } = banksAt(x * 2 ** PLAN_ZOOM);
  return y * 2 ** PLAN_ZOOM < north || y * 2 ** PLAN_ZOOM > south;
}

function detailsOf(
  placeId: string,
  hasReviews: boolean,
  picture: PictureAddress,
  nowMs: number,
): PlaceDetails {
  const dice = diceOf(placeId);
  const reviews = OPINIONS.map((text, index) => ({
    id: `review-${index}`,
    author: { name: dice.pick(PEOPLE), avatarUrl: picture('avatar', `${placeId}/${index}`) },
    rating: dice.between(4, 5),
    text,
    createdAtMs: Math.max(0, nowMs - dice.between(2, 200) * DAY_MS),
    url: `https://places.example/reviews/${index}`,
  }));
  return {
    summary: 'A favourite of the neighbourhood, a few steps up from the river.',
    photos: (['room', 'landscape', 'hotel'] as const).map((subject) => ({
      url: picture(subject, placeId),
      authors: [{ name: dice.pick(PEOPLE), avatarUrl: picture('avatar', subject) }],
    })),
    ...(hasReviews && { reviews, yelpUrl: 'https://places.example/reviews' }),
  };
}

/** What a places card looks up. Nothing is found in the river. */
export const placesArea = ({ clock, websiteUrl }: CloudParts): CloudArea => ({
  methods: [
    backendMethods('OrvoBotService', CardLookupsMethods, {
      searchOrvoBotPlacesArea(request, context) {
        const card = placesCardAt(request, context);
        const { southWest, northEast } = request.area ?? {};
        if (!card?.search || !southWest || !northEast) return { outcome: SearchOutcome.NOT_SEARCHABLE };
        const scene = { picture: pictureAddressAt(websiteUrl()), nowMs: clock.now() };
        const places = placesIn({ southWest, northEast }, FOUND_PLACES, scene).filter(isOnLand);
        if (places.length === 0) return { outcome: SearchOutcome.EMPTY };
        return { outcome: SearchOutcome.FOUND, placesCardJson: JSON.stringify({ ...card, places }) };
      },
      getOrvoBotPlaceDetails(request, context) {
        const card = placesCardAt(request, context);
        const { placeId } = request;
        const isShown = card?.places.some(({ id }) => id === placeId) || isInTown(placeId);
        if (!card || !isShown) return { outcome: DetailsOutcome.NOT_ON_CARD };
        const details = detailsOf(
          placeId,
          card.provider === 'yelp',
          pictureAddressAt(websiteUrl()),
          clock.now(),
        );
        return { outcome: DetailsOutcome.FOUND, placeDetailsJson: JSON.stringify(details) };
      },
    }),
  ],
});
