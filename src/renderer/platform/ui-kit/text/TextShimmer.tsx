import type { CSSProperties, ReactNode } from 'react';
import { useAnimationSync } from '../../motion/useAnimationSync.ts';
import { colorVar, type KitColor } from '../styling/kitColor.ts';
import './TextShimmer.css';

export interface TextShimmerProps {
  /** Drawn twice, so words only: nothing with an id or an effect. */
  children: ReactNode;
  color?: KitColor;
  truncation?: 'none' | 'ellipsis';
}

export function TextShimmer({ children, color = 'primary', truncation = 'none' }: TextShimmerProps) {
  const animationDelay = useAnimationSync({ enabled: true, durationMs: 2000, syncKey: 'shimmer' });
  return (
    <span
      data-text-shimmer-root=""
      data-truncation={truncation === 'ellipsis' ? truncation : undefined}
      style={{ '--shimmer-color': colorVar('text', color) } as CSSProperties}
    >
      {children}
      <span data-text-shimmer-clone="" style={{ animationDelay }} inert aria-hidden>
        {children}
      </span>
    </span>
  );
}
