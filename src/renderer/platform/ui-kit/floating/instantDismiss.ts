import { createContext } from 'react';

/** While true, every tooltip and preview card below is gone at once, and none opens. */
export const InstantDismiss = createContext(false);
