import { useEffect, useEffectEvent } from 'react';
import type { PlaceDetails } from '../../../../card-formats/places/placeDetails.ts';
import type { GeoBounds } from '../../../../foundation/mapProjection.ts';
import type { CardKey } from '../../../client/lookups/cardLookup.ts';
import { type PlaceRequest, placeKeyText } from '../../../client/lookups/placeDetails.ts';
import { useKeyedStoreRead, useReadValue } from '../../../client/reads/useStoreRead.ts';
import { useClient } from '../../../client/useClient.tsx';
import { reportOutcome } from '../../../platform/errorReports.ts';
import { useTexts } from '../../../platform/messages/useTranslate.ts';
import { useStoreSelector } from '../../../platform/stores/useStoreSelector.ts';
import { text } from './messages.ts';

const detailsRead = { name: 'placeDetails', copy: text.detailsFailed };

/** Loads the details when the place is shown. */
export function usePlaceDetails(request: PlaceRequest) {
  const { placeDetails } = useClient();
  const key = placeKeyText(request);
  const read = useKeyedStoreRead(detailsRead, key, placeDetails);
  const details: PlaceDetails | undefined = useReadValue(
    detailsRead,
    placeDetails.snapshotsFor(key),
    (value) => (value.kind === 'found' ? value.details : undefined),
  );
  const load = useEffectEvent(() => placeDetails.load(request));
  useEffect(() => load(), [key]);
  return { read, details };
}

export function usePlacesAreaSearch(card: CardKey) {
  const { placesAreaSearch } = useClient();
  const { locale } = useTexts();
  return {
    state: useStoreSelector(
      placesAreaSearch.snapshots,
      (states) => placesAreaSearch.stateOf(states, card),
      Object.is,
    ),
    search: (area: GeoBounds) =>
      reportOutcome('places-area-search', placesAreaSearch.search(card, area, locale)),
  };
}
