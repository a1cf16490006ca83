import { readCardListItem } from '../../../../card-formats/cardList.ts';
import { readPlaceDetailsRecord } from '../../../../card-formats/places/placeDetails.ts';
import type { PlaceDetailsAnswer, PlacesAreaAnswer } from '../../../../contracts/coordinator/cardLookups.ts';
import { parseJsonOrUndefined } from '../../../../foundation/validate/json.ts';
import {
  OrvoBotPlaceDetailsOutcome as DetailsOutcome,
  OrvoBotPlacesAreaSearchOutcome as SearchOutcome,
} from '../../../../proto/duzaziru/v1/card_lookups_pb.js';
import { botClient } from '../../clients/botClient.ts';
import { checkedRequests } from './checkedRequests.ts';
import { LookupService } from './lookupService.ts';

const SEARCH_REFUSALS: Record<number, Exclude<PlacesAreaAnswer['status'], 'found'>> = {
  [SearchOutcome.EMPTY]: 'empty',
  [SearchOutcome.UNAVAILABLE]: 'unavailable',
  [SearchOutcome.RATE_LIMITED]: 'rate_limited',
  [SearchOutcome.NOT_SEARCHABLE]: 'not_searchable',
};
const DETAILS_REFUSALS: Record<number, Exclude<PlaceDetailsAnswer['status'], 'found'>> = {
  [DetailsOutcome.UNAVAILABLE]: 'unavailable',
  [DetailsOutcome.RATE_LIMITED]: 'rate_limited',
  [DetailsOutcome.NOT_ON_CARD]: 'not_on_card',
};

/** What a places card looks up after it was sent. */
export const placeActions = checkedRequests({
  async searchPlacesArea(request, { access }) {
    const { service, callOptions } = botClient(LookupService, { access });
    const { outcome, placesCardJson } = await service().searchOrvoBotPlacesArea(request, callOptions);
    if (outcome !== SearchOutcome.FOUND) return { status: SEARCH_REFUSALS[outcome] ?? 'failed' };
    const card = readCardListItem({ card: parseJsonOrUndefined(placesCardJson) })?.item.card;
    if (card?.kind !== 'places') return { status: 'failed' };
    // The answer is for a map, so it is of no use without a place to put there.
    return card.places.some(({ location }) => location)
      ? { status: 'found', card }
      : { status: 'unavailable' };
  },
  async getPlaceDetails(request, { access }) {
    const { service, callOptions } = botClient(LookupService, { access });
    const { outcome, placeDetailsJson } = await service().getOrvoBotPlaceDetails(request, callOptions);
    if (outcome !== DetailsOutcome.FOUND) return { status: DETAILS_REFUSALS[outcome] ?? 'failed' };
    const details = readPlaceDetailsRecord(parseJsonOrUndefined(placeDetailsJson));
    return details ? { status: 'found', details } : { status: 'failed' };
  },
});
