import { Tooltip } from '@base-ui/react/tooltip';
import { createContext, type ReactNode } from 'react';

interface Delays {
  openDelay: number;
  closeDelay: number;
}

export const GroupDelays = createContext<Delays | null>(null);

/** Gives neighbouring tooltips one rhythm: once one of them shows, the others come at once. */
export const TooltipDelayGroup = ({ openDelay, closeDelay, children }: Delays & { children: ReactNode }) => (
  <GroupDelays value={{ openDelay, closeDelay }}>
    <Tooltip.Provider delay={openDelay} closeDelay={closeDelay}>
      {children}
    </Tooltip.Provider>
  </GroupDelays>
);
