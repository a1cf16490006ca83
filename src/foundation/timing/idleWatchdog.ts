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
}

export interface IdleWatchdogPolicy {
  readonly name: string;
  arm(onIdle: () => void): IdleWatchdog;
}

export function createIdleWatchdogPolicy({
  name,
  idleMs,
  clock = realClock,
}: IdleWatchdogParameters): IdleWatchdogPolicy {
  requirePolicyName(name);
  requireDuration('idleMs', idleMs);

  return {
    name,
    arm(onIdle) {
      const slot = createTimerSlot();
      const kick = () =>
        slot.arm(
          clock.schedule(idleMs, () => {
            slot.fired();
            onIdle();
          }),
        );
      kick();
      return { kick, dispose: () => void slot.dispose() };
    },
  };
}
