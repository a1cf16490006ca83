import { type ReactNode, useLayoutEffect, useRef, useState } from 'react';
import { prefersReducedMotion } from '../../../platform/motion/reducedMotion.ts';

/** Cross-fades to its children whenever the key changes. The first content just appears. */
export function SwapOnChange({ swapKey, children }: { swapKey: string; children: ReactNode }) {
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
  return (
    <div className="tamb-swap">
      {leaving && (
        <div
          key={generation - 1}
          data-phase="leaving"
          aria-hidden
          inert
          onAnimationEnd={() => setSwap({ ...swap, leaving: undefined })}
        >
          {leaving}
        </div>
      )}
      <div key={generation} data-phase={leaving ? 'entering' : undefined}>
        {children}
      </div>
    </div>
  );
}
