import type { CSSProperties } from 'react';

export const KitCircleMark = ({ style }: { style?: CSSProperties }) => (
  <svg width="18" height="18" viewBox="0 0 18 18" fill="none" style={style} aria-hidden>
    <circle cx="9" cy="9" r="6" stroke="currentColor" strokeWidth="1.3" />
    <circle cx="9" cy="9" r="3.2" fill="currentColor" />
  </svg>
);
