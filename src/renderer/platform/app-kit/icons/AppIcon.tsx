import type { CSSProperties } from 'react';
import appIcon from './appIcon.svg';

export const AppIcon = ({ sizePx, style }: { sizePx: number; style?: CSSProperties }) => (
  <img src={appIcon} width={sizePx} height={sizePx} alt="" draggable={false} style={style} />
);
