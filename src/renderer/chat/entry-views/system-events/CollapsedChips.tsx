import type { ReactNode } from 'react';
import { KitPopover } from '../../../platform/app-kit/floating/KitPopover.tsx';
import './systemEvents.css';

export interface CollapsedChipsProps {
  label: string;
  leading: ReactNode;
  children: ReactNode;
}

/** One chip for several, which opens the list of them. */
export const CollapsedChips = ({ label, leading, children }: CollapsedChipsProps) => (
  <KitPopover.Root>
    <KitPopover.Trigger className="tamb-kit-system-event__chip tamb-collapsed-chips">
      {leading}
      {label}
    </KitPopover.Trigger>
    <KitPopover.Popup placement="bottom-start" aria-label={label}>
      <div className="tamb-collapsed-chips__list">{children}</div>
    </KitPopover.Popup>
  </KitPopover.Root>
);
