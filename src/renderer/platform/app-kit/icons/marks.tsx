import type { CSSProperties } from 'react';
import appIcon from './appIcon.svg';

export const KitCircleMark = ({ style }: { style?: CSSProperties }) => (
  <svg width="18" height="18" viewBox="0 0 18 18" fill="none" style={style} aria-hidden>
    <circle cx="9" cy="9" r="6" stroke="currentColor" strokeWidth="1.3" />
    <circle cx="9" cy="9" r="3.2" fill="currentColor" />
  </svg>
);

export const AppIcon = ({ sizePx, style }: { sizePx: number; style?: CSSProperties }) => (
  <img src={appIcon} width={sizePx} height={sizePx} alt="" draggable={false} style={style} />
);
