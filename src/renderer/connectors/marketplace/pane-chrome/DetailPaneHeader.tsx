import type { ReactNode } from 'react';
import './DetailPaneHeader.css';

interface DetailPaneHeaderProps {
  /** Floats over the content. */
  compact?: boolean;
  /** Content has been scrolled under it. */
  lifted?: boolean;
  children: ReactNode;
}

export const DetailPaneHeader = ({ compact = false, lifted = false, children }: DetailPaneHeaderProps) => (
  <div
    className="tamb-detail-pane-header"
    data-compact={compact || undefined}
    data-lifted={lifted || undefined}
  >
    <div className="tamb-detail-pane-header__content">{children}</div>
  </div>
);
