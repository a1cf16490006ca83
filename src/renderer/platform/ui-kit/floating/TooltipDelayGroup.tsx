import { Tooltip } from '@base-ui/react/tooltip';
import type { ReactNode } from 'react';
import { GroupDelays, type TooltipDelays } from './tooltipDelays.ts';

/** Gives neighbouring tooltips one rhythm: once one of them shows, the others come at once. */
export const TooltipDelayGroup = ({
  openDelay,
  closeDelay,
  children,
}: TooltipDelays & { children: ReactNode }) => (
  <GroupDelays value={{ openDelay, closeDelay }}>
    <Tooltip.Provider delay={openDelay} closeDelay={closeDelay}>
      {children}
    </Tooltip.Provider>
  </GroupDelays>
);
