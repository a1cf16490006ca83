import { useLayoutEffect, useState, useSyncExternalStore } from 'react';
import { animationClock } from './animationClock.ts';
import { prefersReducedMotion, subscribeToReducedMotion } from './reducedMotion.ts';

export interface AnimationSync {
  enabled: boolean;
  durationMs: number;
  /** Animations of one key and duration run in step. */
  syncKey: string;
  /** Changes when the animation begins anew. */
  resyncEpoch?: unknown;
}

const neverChanges = () => () => {};

/** The `animation-delay` that puts a looping animation in step; none while it stands still. */
export function useAnimationSync({
  enabled,
  durationMs,
  syncKey,
  resyncEpoch,
}: AnimationSync): string | undefined {
  const isMoving = useSyncExternalStore(
    enabled ? subscribeToReducedMotion : neverChanges,
    () => enabled && !prefersReducedMotion(),
    () => false,
  );
  const [delay, setDelay] = useState(() =>
    delayFor(animationClock.getSharedTimestampMs(), durationMs, syncKey),
  );

  // Measures before the first frame is painted, since the animation begins with it.
  useLayoutEffect(() => {
    if (!isMoving) return;
    const beganAt = performance.now();
    return animationClock.subscribeAndSync((timestampMs) => {
      // A running animation keeps its start, so the delay is calculated for that moment.
      const beganAtMs = timestampMs - Math.round(performance.now() - beganAt);
      setDelay(delayFor(beganAtMs, durationMs, syncKey));
    });
  }, [isMoving, durationMs, syncKey, resyncEpoch]);

  return isMoving ? delay : undefined;
}

function delayFor(beganAtMs: number, durationMs: number, syncKey: string): string {
  let offset = 0;
  for (const character of syncKey) offset = (offset * 31 + character.charCodeAt(0)) % durationMs;
  return `${-((beganAtMs + offset) % durationMs)}ms`;
}
