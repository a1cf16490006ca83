import { type ReactNode, useState } from 'react';
import { prefersReducedMotion } from '../platform/motion/reducedMotion.ts';

/** Shows while the count is above zero. At zero it keeps the last count until it has played its exit. */
export function TasksPeekTail({ count, children }: { count: number; children(count: number): ReactNode }) {
  const [kept, setKept] = useState(count);
  if (count !== kept && (count > 0 || prefersReducedMotion())) setKept(count);
  if (kept === 0) return null;
  const isDeparting = count === 0;
  return (
    <span
      className="tamb-tasks-peek__tail"
      data-departing={isDeparting || undefined}
      inert={isDeparting}
      onAnimationEnd={({ target, currentTarget }) => isDeparting && target === currentTarget && setKept(0)}
    >
      {children(kept)}
    </span>
  );
}
