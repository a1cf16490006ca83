import type { PlacesCard } from '../../../card-formats/places/places.ts';
import type { GeoBounds } from '../../../foundation/mapProjection.ts';
import type { CoordinatorSource } from '../transport/source.ts';
import { type CardKey, cardArgsOf, cardKeyText, createCardLookup } from './cardLookup.ts';

export type AreaSearchPhase =
  'idle' | 'searching' | 'found' | 'empty' | 'unavailable' | 'not_searchable' | 'failed';

export interface PlacesAreaSearch {
  phase: AreaSearchPhase;
  /** The result of the last search that found anything. */
  found: PlacesCard | null;
  searched: GeoBounds | null;
}

export function createPlacesAreaSearchStore({
  source,
}: {
  source: Pick<CoordinatorSource, 'searchPlacesArea'>;
}) {
  const lookup = createCardLookup<CardKey, PlacesAreaSearch>(
    'placesAreaSearch',
    { phase: 'idle', found: null, searched: null },
    cardKeyText,
  );
  return {
    ...lookup.store,
    search(key: CardKey, area: GeoBounds, language: string): Promise<void> {
      const kept = { found: lookup.stateNow(key).found, searched: area };
      return lookup.run(key, {
        pending: { ...kept, phase: 'searching' },
        failed: { ...kept, phase: 'failed' },
        async ask() {
          const answer = await source.searchPlacesArea({
            ...cardArgsOf(key),
            area,
            ...(language !== '' && { language }),
          });
          if (answer.status === 'found') return { ...kept, phase: 'found', found: answer.card };
          return { ...kept, phase: answer.status === 'rate_limited' ? 'failed' : answer.status };
        },
      });
    },
  };
}
