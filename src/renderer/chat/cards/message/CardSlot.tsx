import type { CSSProperties, ReactNode } from 'react';
import './cardStack.css';

export const CardSlot = ({
  kind,
  heightPx,
  children,
}: {
  kind: string;
  heightPx: number;
  children: ReactNode;
}) => (
  <div
    className="tamb-card-slot"
    data-card-kind={kind}
    data-find-skip="card"
    style={{ '--estimated-height': `${heightPx}px` } as CSSProperties}
  >
    {children}
  </div>
);

/** Keeps the slot at its estimated height until the view's code has come. */
export const CardPlaceholder = () => <div className="tamb-card-slot__placeholder" data-row-placeholder />;
