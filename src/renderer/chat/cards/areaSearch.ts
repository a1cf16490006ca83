import type { AreaSearchPhase } from '../../client/lookups/placesAreaSearch.ts';

export type AreaSearchState = 'none' | 'searching' | 'offer' | 'empty' | 'retry' | 'failed';

export interface AreaSearchFacts {
  phase: AreaSearchPhase;
  isSearchable: boolean;
  /** The map stands still. */
  isSettled: boolean;
  /** Away from the area that was last searched. */
  hasMoved: boolean;
  /** What the map shows is small enough to be searched. */
  isWithinReach: boolean;
  hasSearched: boolean;
}

/** What a map says about searching the area that it shows. */
export function areaSearchStateOf(facts: AreaSearchFacts): AreaSearchState {
  const { phase, isSearchable, isSettled, hasMoved, isWithinReach, hasSearched } = facts;
  if (!isSearchable) return 'none';
  if (phase === 'searching') return 'searching';
  if (hasMoved) return isSettled && isWithinReach ? 'offer' : 'none';
  if (!hasSearched) return 'none';
  if (phase === 'empty') return 'empty';
  if (phase === 'failed') return isWithinReach ? 'retry' : 'failed';
  return phase === 'unavailable' ? 'failed' : 'none';
}
