import { type ReactNode, useId, useState } from 'react';
import './KitRegionCard.css';
import { KitSurface, type KitSurfaceProps } from './KitSurface.tsx';

export interface RegionTitlebarInput {
  isExpanded: boolean;
  onToggle: () => void;
  /** For the toggle's `aria-controls`. */
  controlsId?: string | undefined;
}

export interface KitRegionCardProps extends Omit<KitSurfaceProps, 'titlebar' | 'surface'> {
  'aria-label': string;
  /** Gets nothing while the card is busy: there is nothing to show or hide then. */
  titlebar: (input?: RegionTitlebarInput) => ReactNode;
  isBusy?: boolean;
  /** Stands in the place of the content while that is hidden. */
  preview?: ReactNode;
  /** Without it, the card remembers by itself whether it is open. */
  expansion?: { isExpanded: boolean; onToggle: () => void };
}

export function KitRegionCard({
  titlebar,
  isBusy = false,
  preview,
  expansion,
  children,
  ...attributes
}: KitRegionCardProps) {
  const id = useId();
  const [isOwnExpanded, setOwnExpanded] = useState(false);
  const { isExpanded: wantsExpanded, onToggle } = expansion ?? {
    isExpanded: isOwnExpanded,
    onToggle: () => setOwnExpanded(!isOwnExpanded),
  };
  const isExpanded = wantsExpanded && !isBusy;
  const contentId = `${id}-content`;
  return (
    <KitSurface
      id={id}
      {...attributes}
      surface="elevated"
      role="region"
      aria-busy={isBusy}
      titlebar={
        isBusy
          ? titlebar()
          : titlebar({ isExpanded, onToggle, controlsId: isExpanded ? contentId : undefined })
      }
    >
      {isExpanded ? (
        <div id={contentId} className="tamb-kit-region-card__content">
          {children}
        </div>
      ) : (
        preview
      )}
    </KitSurface>
  );
}
