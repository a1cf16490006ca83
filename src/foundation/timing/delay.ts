import { type Clock, type Handle, realClock, type ScheduleOptions } from '../clock.ts';
import { requireDuration, requirePolicyName } from './parameters.ts';

export interface DelayParameters extends ScheduleOptions {
  name: string;
  delayMs: number;
  clock?: Pick<Clock, 'schedule'>;
}

export interface DelayPolicy {
  readonly name: string;
  /** Runs the callback once, when the delay has passed, unless the handle is disposed first. */
  arm(callback: () => void): Handle;
}

export function createDelayPolicy({
  name,
  delayMs,
  clock = realClock,
  ...options
}: DelayParameters): DelayPolicy {
  requirePolicyName(name);
  requireDuration('delayMs', delayMs);
  return { name, arm: (callback) => clock.schedule(delayMs, callback, options) };
}
