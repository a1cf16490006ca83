import type { PlaceRecord } from '../../../../card-formats/places/places.ts';
import { type Point, worldPointOf } from '../../../../foundation/mapProjection.ts';
import type { MapMark } from '../map/MapMarks.tsx';
import { categoryOf, type PlaceCategory, pinLookOf } from './placeCategory.ts';

/** A place as its views take it. */
export interface PlaceEntry {
  place: PlaceRecord;
  /** When the provider was asked about it. */
  toldAtMs: number;
  point: Point | null;
  category: PlaceCategory;
  summary?: string | undefined;
}

export const placeEntryOf = (place: PlaceRecord, toldAtMs: number): PlaceEntry => ({
  place,
  toldAtMs,
  point: place.location ? worldPointOf(place.location) : null,
  category: categoryOf(place),
  summary: place.address,
});

export const placeMarksOf = (entries: readonly PlaceEntry[]): MapMark[] =>
  entries.flatMap(({ place: { id, name }, point, category }) =>
    point ? { id, name, point, face: { kind: 'pin', ...pinLookOf(category) } } : [],
  );
