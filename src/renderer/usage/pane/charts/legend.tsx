import type { CSSProperties, ReactNode } from 'react';

export interface LegendSwatchProps {
  color: string;
  shape: 'square' | 'line' | 'dashed-line';
  muted?: boolean;
  label: ReactNode;
}

/** The mark of a series, and what it is called. */
export const LegendSwatch = ({ color, shape, muted = false, label }: LegendSwatchProps) => (
  <li
    className="tamb-usage-swatch"
    data-shape={shape}
    data-muted={muted || undefined}
    style={{ '--ink': color } as CSSProperties}
  >
    {label}
  </li>
);
