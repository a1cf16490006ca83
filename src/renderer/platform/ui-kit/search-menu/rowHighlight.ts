import { createContext } from 'react';

/** Whether the row around is the highlighted one. */
export const RowHighlight = createContext(false);
