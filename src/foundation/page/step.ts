import { type Clock, realClock } from '../clock.ts';
import { requirePolicyName } from '../timing/parameters.ts';
import { type PolicyStopReport, reportPolicyStop } from '../timing/stopReport.ts';
import { createParkPolicy, type ParkMode } from './park.ts';
import { startTurnRun, type TurnRun } from './turnRun.ts';

export interface StepParameters {
  name: string;
  clock?: Clock;
  report?: (report: PolicyStopReport) => void;
  park?: ParkMode;
}

export interface StepPolicy {
  readonly name: string;
  /** Work cut into steps, so that the page can answer between them. Each step says whether one more follows. */
  arm(step: () => 'continue' | 'done' | void): TurnRun;
}

export function createStepPolicy({
  name,
  clock = realClock,
  report = reportPolicyStop,
  park: mode = 'hidden',
}: StepParameters): StepPolicy {
  requirePolicyName(name);
  const park = createParkPolicy(mode);

  return {
    name,
    arm: (step) =>
      startTurnRun({
        policyName: name,
        clock,
        park,
        report,
        request: (take) => clock.schedule(0, () => take(clock.monotonicNow())),
        onTurn: () => step() === 'continue',
      }),
  };
}
