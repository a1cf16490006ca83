import { createContext } from 'react';

export interface TooltipDelays {
  openDelay: number;
  closeDelay: number;
}

/** What a group of tooltips waits, whatever each of them says. */
export const GroupDelays = createContext<TooltipDelays | null>(null);
