import type { ReactNode } from 'react';
import { Icon } from '../../ui-kit/icon/Icon.tsx';
import type { OpenAction } from './KitSurface.tsx';
import './KitSurfaceOpenButton.css';

/** A part of a card that leads to its full view. */
export const KitSurfaceOpenButton = ({ open, children }: { open: OpenAction; children: ReactNode }) => (
  <button
    type="button"
    className="tamb-kit-surface-open"
    aria-label={open.label}
    disabled={open.isDisabled}
    onClick={(event) => {
      // A double click opens once.
      if (event.detail < 2) open.onOpen();
    }}
  >
    {children}
    <span className="tamb-kit-surface-open__badge">
      <Icon name="arrow-right-up" size="sm" aria-hidden />
    </span>
  </button>
);
