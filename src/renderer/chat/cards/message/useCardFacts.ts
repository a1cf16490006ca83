import { createContext, useContext, useMemo, useState } from 'react';
import type { TranscriptEntry } from '../../../../card-formats/transcriptEntry.ts';
import { useSteadyEntries } from '../../plane/models/useSteadyEntries.ts';
import type { MessageAuthorAttribution } from '../../rows/authorship.ts';
import { type CardFacts, cardFactsOf, NO_CARD_FACTS } from './cardFacts.ts';

export const CardFactsContext = createContext(NO_CARD_FACTS);

/** The width that the plane estimated the rows for; 0 while it is unknown. */
export const CardWidthContext = createContext(0);

export const useCardFacts = (): CardFacts => useContext(CardFactsContext);

/** For the plane, which provides the facts. A streamed word doesn't repeat the search. */
export function useCardFactsOf(
  entries: readonly TranscriptEntry[],
  viewer: MessageAuthorAttribution | undefined,
): CardFacts {
  const steady = useSteadyEntries(entries);
  const [factsOf] = useState(() => {
    let last = NO_CARD_FACTS;
    return (list: typeof entries, who: typeof viewer) => (last = cardFactsOf(list, who, last));
  });
  return useMemo(() => factsOf(steady, viewer), [factsOf, steady, viewer]);
}
