/*
 * Holds the stop handle of one scheduled callback, and the presence of that handle is what
 * `isArmed` reports.
 */
import type { Stop } from '../../../foundation/ports/listeners.ts';
import type { ScrollerEnvironment } from './environment.ts';

/** At most one pending deadline; arming replaces it. */
export interface DeadlineSlot {
  readonly isArmed: boolean;
  arm(delayMs: number, run: () => void): void;
  cancel(): void;
}

export function createDeadlineSlot(env: Pick<ScrollerEnvironment, 'scheduleDeadline'>): DeadlineSlot {
  let stop: Stop | undefined;
  const cancel = () => {
    stop?.();
    stop = undefined;
  };
  return {
    get isArmed() {
      return stop !== undefined;
    },
    arm(delayMs, run) {
      cancel();
      const fire = () => {
        // Cleared before the callback runs, so that it may arm the slot again; clearing afterwards
        // would lose the new handle.
        stop = undefined;
        run();
      };
      // A deadline already past is scheduled with a delay of 0.
      stop = env.scheduleDeadline(fire, Math.max(0, delayMs));
    },
    cancel,
  };
}
