import { type Clock, type Handle, realClock } from '../clock.ts';
import { requireDuration, requirePolicyName } from './parameters.ts';
import { createTimerSlot } from './timerSlot.ts';

export interface IdleWatchdogParameters {
  name: string;
  idleMs: number;
  clock?: Clock;
}

export interface IdleWatchdog extends Handle {
  /** Says that there was life: the wait starts anew, also after it has run out. */
  kick(): void;
  /** Expects nothing until the next `kick`. */
  pause(): void;
}

export interface IdleWatchdogPolicy {
  readonly name: string;
  /**
   * A caller that can't know how often the other side gives a sign of life counts up `patience` with each line that
   * falls silent before it has shown that. From a line's first sign of life on, the next one may take that many times
   * as long, up to four times.
   */
  arm(onIdle: () => void, patience?: number): IdleWatchdog;
}

const MOST_PATIENCE = 4;

export function createIdleWatchdogPolicy({
  name,
  idleMs,
  clock = realClock,
}: IdleWatchdogParameters): IdleWatchdogPolicy {
  requirePolicyName(name);
  requireDuration('idleMs', idleMs);

  return {
    name,
    arm(onIdle, patience = 1) {
      const slot = createTimerSlot();
      const wait = (ms: number) =>
        slot.arm(
          clock.schedule(ms, () => {
            slot.fired();
            onIdle();
          }),
        );
      wait(idleMs);
      return {
        kick: () => wait(idleMs * Math.min(patience, MOST_PATIENCE)),
        pause: slot.clear,
        dispose: () => void slot.dispose(),
      };
    },
  };
}
