import type { Clock } from '../../foundation/clock.ts';
import { createDebouncePolicy } from '../../foundation/timing/debounce.ts';
import { createPollingPolicy } from '../../foundation/timing/polling.ts';

export type OnboardingTimers = ReturnType<typeof createOnboardingTimers>;

/** Paces the steps, their scenes and the checks whether the box is there. */
export function createOnboardingTimers(clock: Clock) {
  const scene = (name: string, intervalMs: number) => createPollingPolicy({ name, intervalMs, clock });
  return {
    stepExit: createDebouncePolicy({ name: 'onboarding-step-exit', delayMs: 200, clock }),
    meetScene: scene('onboarding-meet-scene', 35),
    meetVigil: scene('onboarding-meet-vigil', 1_400),
    demoScene: scene('onboarding-demo-scene', 900),
    jobsScene: scene('onboarding-jobs-scene', 800),
    handOffScene: scene('onboarding-hand-off-scene', 300),
    boxProbe: scene('onboarding-box-probe', 5_000),
  };
}
