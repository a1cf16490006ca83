import { type Clock, type Handle, realClock } from '../clock.ts';
import { requireDuration, requirePolicyName } from './parameters.ts';

export interface KeyedTtlParameters {
  name: string;
  ttlMs: number;
  clock?: Clock;
}

export interface KeyedTtlPolicy {
  readonly name: string;
  /** A key has one timer: arming it again replaces the earlier one, whose handle then does nothing. */
  arm(key: string, onExpired: () => void): Handle;
}

export function createKeyedTtlPolicy({ name, ttlMs, clock = realClock }: KeyedTtlParameters): KeyedTtlPolicy {
  requirePolicyName(name);
  requireDuration('ttlMs', ttlMs);
  const timers = new Map<string, Handle>();

  return {
    name,
    arm(key, onExpired) {
      timers.get(key)?.dispose();
      const timer = clock.schedule(ttlMs, () => {
        timers.delete(key);
        onExpired();
      });
      timers.set(key, timer);
      return {
        dispose() {
          if (timers.get(key) !== timer) return;
          timers.delete(key);
          timer.dispose();
        },
      };
    },
  };
}
