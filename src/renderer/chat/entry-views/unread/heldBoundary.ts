import { useCallback, useState, useSyncExternalStore } from 'react';
import { prefersReducedMotion, subscribeToReducedMotion } from '../../../platform/motion/reducedMotion.ts';

export interface HeldBoundaryState {
  liveBoundaryAt: number | null;
  /** The boundary of a line that is fading out. */
  heldBoundaryAt: number | null;
}

export interface UnreadLine {
  boundaryAt: number;
  /** All has been read. The line's view fades it out, and then calls `leave`. */
  isLeaving: boolean;
}

/** A drawn line that has lost its boundary stays for its exit. A new boundary takes over at once. */
export function reduceHeldBoundary(
  state: HeldBoundaryState,
  facts: { liveBoundaryAt: number | null; isDrawn: boolean; isMotionReduced: boolean },
): HeldBoundaryState {
  const { liveBoundaryAt, isDrawn, isMotionReduced } = facts;
  const isHeld = liveBoundaryAt === null && isDrawn && !isMotionReduced;
  const heldBoundaryAt = isHeld ? (state.liveBoundaryAt ?? state.heldBoundaryAt) : null;
  return liveBoundaryAt === state.liveBoundaryAt && heldBoundaryAt === state.heldBoundaryAt
    ? state
    : { liveBoundaryAt, heldBoundaryAt };
}

export interface HeldUnreadBoundary<Observation> {
  line: UnreadLine | null;
  /** What the line's view last reported; null while no line is drawn. */
  observation: Observation | null;
  observe: (observation: Observation | null) => void;
  leave: () => void;
}

export function useHeldUnreadBoundary<Observation>(
  liveBoundaryAt: number | null,
): HeldUnreadBoundary<Observation> {
  const [stored, store] = useState<HeldBoundaryState>({ liveBoundaryAt, heldBoundaryAt: null });
  const [observation, observe] = useState<Observation | null>(null);
  const isMotionReduced = useSyncExternalStore(subscribeToReducedMotion, prefersReducedMotion);
  const state = reduceHeldBoundary(stored, {
    liveBoundaryAt,
    isDrawn: observation !== null,
    isMotionReduced,
  });
  if (state !== stored) store(state);
  const leave = useCallback(() => store((before) => ({ ...before, heldBoundaryAt: null })), []);

  const boundaryAt = state.liveBoundaryAt ?? state.heldBoundaryAt;
  const line = boundaryAt === null ? null : { boundaryAt, isLeaving: state.heldBoundaryAt !== null };
  return { line, observation, observe, leave };
}
