import { createContext } from 'react';

/** Opens the invitation by which the user earns a reset. Null where there is none. */
export const ReferralOpenerContext = createContext<(() => void) | null>(null);

/** Opens the offer of a reset for the user's data. Null where there is none. */
export const ResetLimitsOpenerContext = createContext<(() => void) | null>(null);
