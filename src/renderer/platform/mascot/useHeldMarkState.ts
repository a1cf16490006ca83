import { useState } from 'react';
import { type Clock, realClock } from '../../../foundation/clock.ts';
import type { AvatarShape } from '../../../foundation/model/bots/avatarShapes.ts';
import { prefersReducedMotion } from '../motion/reducedMotion.ts';
import { useSteadyDeadline } from '../timing/useDeadlineRerender.ts';

interface MarkRequest {
  markState: string;
  shape: AvatarShape;
}

interface HeldMarkState extends MarkRequest {
  /** The state stays until then. */
  deadlineMs: number | null;
}

/** With reduced motion a change is a jump, so states are held longer. */
const leastHoldMs = { standard: 600, reduced: 1500 };

/** A Bot may change between thinking and working many times a second; its mark shows each state long enough to be read. */
export function useHeldMarkState({ markState, shape }: MarkRequest, clock: Clock = realClock): MarkRequest {
  const [held, setHeld] = useState<HeldMarkState>({ markState, shape, deadlineMs: null });
  const isHolding = useSteadyDeadline(held.deadlineMs, clock);
  if (shape !== held.shape || (markState !== held.markState && !isHolding)) {
    const holdMs = leastHoldMs[prefersReducedMotion() ? 'reduced' : 'standard'];
    setHeld({ markState, shape, deadlineMs: clock.monotonicNow() + holdMs });
  }
  return held;
}
