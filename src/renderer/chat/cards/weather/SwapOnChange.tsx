import { type ReactNode, useLayoutEffect, useRef, useState } from 'react';
import { prefersReducedMotion } from '../../../platform/motion/reducedMotion.ts';

export interface SwapOnChangeProps {
  swapKey: string;
  /** It takes up the whole line. Otherwise it stands within one. */
  isLine?: boolean;
  /** How leaving content is aligned over new content of another width. */
  align?: 'start' | 'center' | 'end';
  children: ReactNode;
}

/** Cross-fades to its children whenever the key changes. The first content just appears. */
export function SwapOnChange({ swapKey, isLine = false, align = 'start', children }: SwapOnChangeProps) {
  const painted = useRef(children);
  const [swap, setSwap] = useState<{ key: string; generation: number; leaving?: ReactNode }>({
    key: swapKey,
    generation: 0,
  });
  useLayoutEffect(() => {
    if (swap.key !== swapKey) {
      const leaving = prefersReducedMotion() ? undefined : painted.current;
      setSwap({ key: swapKey, generation: swap.generation + 1, leaving });
    }
    painted.current = children;
  }, [swap, swapKey, children]);
  const { generation, leaving } = swap;
  const Part = isLine ? 'div' : 'span';
  return (
    <Part className="tamb-swap" data-line={isLine || undefined} data-align={align}>
      {leaving && (
        <Part
          key={generation - 1}
          data-phase="leaving"
          aria-hidden
          inert
          onAnimationEnd={() => setSwap({ ...swap, leaving: undefined })}
        >
          {leaving}
        </Part>
      )}
      <Part key={generation} data-phase={leaving ? 'entering' : undefined}>
        {children}
      </Part>
    </Part>
  );
}
