import { useEffect, useMemo, useState, useSyncExternalStore } from 'react';
import type { OnboardingStep } from '../client/account/first-run/stepOrder.ts';
import { prefersReducedMotion } from '../platform/motion/reducedMotion.ts';
import { createLimitedTicker, type TickerOptions } from './limitedTicker.ts';
import type { OnboardingTimers } from './timers.ts';

/** Ticks before somebody begins to write. */
const MEET_LEAD_IN = 20;

/** How far the scene of a step has come. With reduced motion, it stands still at a moment that says it all. */
export function useSceneBeat(step: OnboardingStep, timers: OnboardingTimers, promptLength: number) {
  const ticker = useMemo(() => {
    const isActive = !prefersReducedMotion();
    const { meetScene, meetVigil: pastLimit, demoScene, jobsScene, handOffScene } = timers;
    const start = (policy: typeof meetScene, still: number, options: Omit<TickerOptions, 'isActive'>) =>
      createLimitedTicker(policy, { ...options, isActive, ...(!isActive && { initial: still }) });
    switch (step) {
      case 'meet': {
        const limit = MEET_LEAD_IN + promptLength;
        // Two beats on, the answer is there.
        return start(meetScene, limit + 2, { limit, pastLimit });
      }
      case 'computer-demo':
        return start(demoScene, 1, { initial: -1, limit: Infinity });
      case 'jobs':
        return start(jobsScene, 2, { limit: 2 });
      case 'hand-off':
        return start(handOffScene, 4, { initial: -1, limit: 4 });
      default:
        return start(handOffScene, 0, { limit: 0 });
    }
  }, [step, timers, promptLength]);
  const count = useSyncExternalStore(ticker.subscribe, ticker.read);
  if (step !== 'meet') return { beat: count, typedCount: 0 };
  const typedCount = Math.max(0, count - MEET_LEAD_IN);
  return { beat: typedCount === 0 ? -1 : Math.max(0, typedCount - promptLength), typedCount };
}

interface Scene {
  step: OnboardingStep;
  beat: number;
}

/** The last step, as it was when the user left it, until it has disappeared. */
export function useLeavingScene(current: Scene, { stepExit }: OnboardingTimers): Scene | null {
  const [last, setLast] = useState(current);
  const [leaving, setLeaving] = useState<Scene | null>(null);
  if (last.step !== current.step) setLeaving(last);
  if (last.step !== current.step || last.beat !== current.beat) setLast(current);
  useEffect(() => {
    if (!leaving) return;
    const end = stepExit.wrap(() => setLeaving(null));
    end();
    return end.dispose;
  }, [leaving, stepExit]);
  return leaving && leaving.step !== current.step ? leaving : null;
}
