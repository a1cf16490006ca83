import { createContext, useContext } from 'react';
import { type CardFacts, NO_CARD_FACTS } from './cardFacts.ts';

export const CardFactsContext = createContext(NO_CARD_FACTS);

/** The width that the plane estimated the rows for; 0 while it is unknown. */
export const CardWidthContext = createContext(0);

export const useCardFacts = (): CardFacts => useContext(CardFactsContext);
