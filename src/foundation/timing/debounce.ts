import { type Clock, type Handle, realClock } from '../clock.ts';
import { requireDuration, requirePolicyName } from './parameters.ts';
import { createTimerSlot } from './timerSlot.ts';

export interface DebounceParameters {
  name: string;
  delayMs: number;
  clock?: Clock;
}

/** Disposing it drops a pending call and makes it deaf to later ones. */
export type Debounced<Args extends unknown[]> = ((...args: Args) => void) & Handle;

export interface DebouncePolicy {
  readonly name: string;
  /** The callback runs once a series of calls has stopped for the delay, with the last call's arguments. */
  wrap<Args extends unknown[]>(callback: (...args: Args) => void): Debounced<Args>;
}

export function createDebouncePolicy({
  name,
  delayMs,
  clock = realClock,
}: DebounceParameters): DebouncePolicy {
  requirePolicyName(name);
  requireDuration('delayMs', delayMs);

  return {
    name,
    wrap<Args extends unknown[]>(callback: (...args: Args) => void) {
      const slot = createTimerSlot();
      const call = (...args: Args) =>
        slot.arm(
          clock.schedule(delayMs, () => {
            slot.fired();
            callback(...args);
          }),
        );
      return Object.assign(call, { dispose: () => void slot.dispose() });
    },
  };
}
