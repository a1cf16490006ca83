import { useEffect, useRef, useState } from 'react';
import { prefersReducedMotion } from '../../../platform/motion/reducedMotion.ts';

const COUNT_MS = 300;

/** Counts from what it shows to a new value. */
export function AnimatedFigure({ value, format }: { value: number; format(value: number): string }) {
  const [shown, setShown] = useState(value);
  const reached = useRef(value);
  useEffect(() => {
    const [from, startedAtMs] = [reached.current, performance.now()];
    if (from === value) return;
    let frame = requestAnimationFrame(function step() {
      const left = prefersReducedMotion() ? 0 : Math.max(0, 1 - (performance.now() - startedAtMs) / COUNT_MS);
      reached.current = value + (from - value) * left ** 3;
      setShown(reached.current);
      if (left > 0) frame = requestAnimationFrame(step);
    });
    return () => cancelAnimationFrame(frame);
  }, [value]);
  return format(shown);
}
