import { createContext } from 'react';

/** Whether the view around has been closed already, and only waits to be taken off the screen. */
export const IsClosingContext = createContext<() => boolean>(() => false);
