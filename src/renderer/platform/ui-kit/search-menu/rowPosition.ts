import { createContext } from 'react';

/** Where a row stands in a list of which only a part is drawn. */
export const RowPosition = createContext<{ index: number; count: number } | null>(null);
