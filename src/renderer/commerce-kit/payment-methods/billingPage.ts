import { createContext } from 'react';

/** Where cards are looked after, for an app that takes none itself. */
export const BillingPageContext = createContext<string | null>(null);
