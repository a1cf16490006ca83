import type { CSSProperties } from 'react';
import { useAnimationSync } from '../../motion/useAnimationSync.ts';
import './useSpin.css';

/** Puts a spinner in step with all others of the page; paused where motion is unwelcome. */
export function useSpin(isSpinning: boolean): { style: CSSProperties | undefined; isPaused: boolean } {
  const animationDelay = useAnimationSync({ enabled: isSpinning, durationMs: 1000, syncKey: 'spin' });
  return {
    style: animationDelay === undefined ? undefined : { animationDelay },
    isPaused: isSpinning && animationDelay === undefined,
  };
}
