import { type Clock, realClock } from '../../foundation/clock.ts';
import { createDelayPolicy } from '../../foundation/timing/delay.ts';
import { type StartupLeg, type StartupTimes, startupTimelineFields } from './timelineLegs.ts';

export interface StartupTimeline {
  isRendererAlive(): boolean;
  /** Times the wait for the page as a leg of its own. */
  trackRendererHold(hold: Promise<void>): Promise<void>;
  markPhase(leg: StartupLeg): void;
  /** Notes that all services run. */
  noteReady(): void;
  noteWindow(event: 'windowStartedAt' | 'loadedAt' | 'aliveAt'): void;
}

export interface TimelineOptions {
  /** The time that passed before the process ran any script. */
  nativeBootMs?: number;
  /** Called once, with the times of the whole start. */
  onSettled(fields: ReturnType<typeof startupTimelineFields>): void;
  clock?: Clock;
}

/** The services may be ready before the page is; a page that never comes must not cost the report. */
const LONGEST_WAIT_MS = 30_000;

export function createStartupTimeline({
  nativeBootMs,
  onSettled,
  clock = realClock,
}: TimelineOptions): StartupTimeline {
  const now = () => clock.monotonicNow();
  const chain: { leg: StartupLeg; at: number }[] = [];
  const times: StartupTimes = {
    startedAt: now(),
    chain,
    ...(nativeBootMs !== undefined && { nativeBootMs }),
  };

  const settle = () => {
    if (times.settledAt !== undefined) return;
    times.settledAt = now();
    onSettled(startupTimelineFields(times));
  };
  const isWindowUp = () => times.loadedAt !== undefined && times.aliveAt !== undefined;
  const markPhase = (leg: StartupLeg) => void chain.push({ leg, at: now() });

  return {
    isRendererAlive: () => times.aliveAt !== undefined,
    trackRendererHold(hold) {
      markPhase('renderer_hold');
      return hold;
    },
    markPhase,
    noteReady() {
      times.serviceDoneAt ??= now();
      if (isWindowUp()) settle();
      else createDelayPolicy({ name: 'tamb-startup-timeline', delayMs: LONGEST_WAIT_MS, clock }).arm(settle);
    },
    noteWindow(event) {
      times[event] ??= now();
      if (isWindowUp() && times.serviceDoneAt !== undefined) settle();
    },
  };
}
