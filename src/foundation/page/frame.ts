import { type Clock, type Handle, realClock } from '../clock.ts';
import { requirePolicyName } from '../timing/parameters.ts';
import { type PolicyStopReport, reportPolicyStop } from '../timing/stopReport.ts';
import { createParkPolicy, type ParkMode } from './park.ts';
import { startTurnRun, type Turn, type TurnRun } from './turnRun.ts';

export interface FrameParameters {
  name: string;
  clock?: Clock;
  report?: (report: PolicyStopReport) => void;
  park?: ParkMode;
}

export interface FramePolicy {
  readonly name: string;
  /** Runs the callback for each frame that the page paints, until it answers "done". */
  arm(onFrame: (frame: Turn) => unknown): TurnRun;
}

export function createFramePolicy({
  name,
  clock = realClock,
  report = reportPolicyStop,
  park: mode,
}: FrameParameters): FramePolicy {
  requirePolicyName(name);
  const park = createParkPolicy(mode);

  return {
    name,
    arm(onFrame) {
      if (typeof requestAnimationFrame !== 'function')
        throw new TypeError(
          `${name}: requestAnimationFrame is not available here; a frame policy runs in a browser or under a deterministic browser stage`,
        );
      const onTurn = (frame: Turn) => onFrame(frame) !== 'done';
      return startTurnRun({ policyName: name, clock, park, report, request: requestFrame, onTurn });
    },
  };
}

function requestFrame(take: (timestampMs: number) => void): Handle {
  const id = requestAnimationFrame(take);
  return { dispose: () => cancelAnimationFrame(id) };
}
