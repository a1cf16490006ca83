import { createContext } from 'react';

/** A row's position in a list that is only partly drawn. */
export const RowPosition = createContext<{ index: number; count: number } | null>(null);
