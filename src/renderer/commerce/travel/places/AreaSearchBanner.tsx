import { useState } from 'react';
import { type GeoBounds, wrapped } from '../../../../foundation/mapProjection.ts';
import { areaSearchStateOf } from '../../../chat/cards/areaSearch.ts';
import { AreaSearchControl } from '../../../chat/cards/map/controls.tsx';
import type { MapViewport } from '../../../chat/cards/map/PinMap.tsx';
import type { PlacesAreaSearch } from '../../../client/lookups/placesAreaSearch.ts';

/** About 100 km. */
const WIDEST_AREA_DEG = 1;
/** A shift of the map by less than this share of the searched area is no reason to search again. */
const LEAST_MOVE = 0.1;

const spanOf = ({ southWest, northEast }: GeoBounds) => ({
  latitude: northEast.latitude - southWest.latitude,
  longitude: wrapped(northEast.longitude - southWest.longitude, 360) || 360,
});

const differ = (a: GeoBounds, b: GeoBounds) =>
  (['latitude', 'longitude'] as const).some((axis) =>
    (['southWest', 'northEast'] as const).some(
      (corner) => Math.abs(a[corner][axis] - b[corner][axis]) > spanOf(a)[axis] * LEAST_MOVE,
    ),
  );

export function AreaSearchBanner({
  sight,
  search,
  onSearch,
}: {
  sight: MapViewport;
  search: PlacesAreaSearch;
  onSearch(area: GeoBounds): void;
}) {
  const { bounds, isSettled, isFitted } = sight;
  // What came of a search in an earlier visit is no news.
  const [earlier] = useState(search);
  const searched = search === earlier ? null : search.searched;
  const span = spanOf(bounds);
  const state = areaSearchStateOf({
    phase: search.phase,
    isSearchable: search.phase !== 'not_searchable',
    isSettled,
    hasMoved: !isFitted && (searched === null || differ(searched, bounds)),
    isWithinReach: Math.max(span.latitude, span.longitude) <= WIDEST_AREA_DEG,
    hasSearched: searched !== null,
  });
  return <AreaSearchControl state={state} onSearch={() => onSearch(bounds)} />;
}
