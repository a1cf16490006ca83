import { createContext } from 'react';

export interface TooltipDelays {
  openDelay: number;
  closeDelay: number;
}

/** How long the tooltips of a group wait, whatever each of them says. */
export const GroupDelays = createContext<TooltipDelays | null>(null);
