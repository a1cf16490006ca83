import type { Clock } from '../../../foundation/clock.ts';
import { MINUTE_MS } from '../../../foundation/timing/durations.ts';

export interface InactivityMark {
  /** To be called once a minute. Every fifteenth call gives how many of the last fifteen found the user idle. */
  sampleIdleMinutes(): number | undefined;
  stop(): void;
}

const ACTIVITY_EVENTS = ['keydown', 'pointerdown', 'pointermove', 'wheel'];
const IDLE_AFTER_MS = MINUTE_MS;
const WINDOW_SAMPLES = 15;

/** Notes the time of the last input, so it needs no timer that would wake an idle page. */
export function createInactivityMark(clock: Clock, target: EventTarget = document): InactivityMark {
  let activeAtMs = clock.monotonicNow();
  let counted: { samples: number; idle: number } | null = null;
  const listening = new AbortController();
  const noteActivity = () => {
    activeAtMs = clock.monotonicNow();
  };
  for (const type of ACTIVITY_EVENTS)
    target.addEventListener(type, noteActivity, { capture: true, passive: true, signal: listening.signal });

  return {
    sampleIdleMinutes() {
      const isIdle = clock.monotonicNow() - activeAtMs >= IDLE_AFTER_MS;
      const next = counted
        ? { samples: counted.samples + 1, idle: counted.idle + Number(isIdle) }
        : { samples: 0, idle: 0 };
      const isFull = next.samples === WINDOW_SAMPLES;
      counted = isFull ? { samples: 0, idle: 0 } : next;
      return isFull ? next.idle : undefined;
    },
    stop: () => listening.abort(),
  };
}
