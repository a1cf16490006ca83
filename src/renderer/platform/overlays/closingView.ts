import { createContext } from 'react';

/** Whether the view around has been closed already, and is only still to be taken off the screen. */
export const IsClosingContext = createContext<() => boolean>(() => false);
