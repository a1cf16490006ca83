import type { Clock, Handle } from '../clock.ts';
import { MINUTE_MS } from './durations.ts';

/**
 * Runs once the clock shows that time. A single timer would be late by as long as the computer has slept meanwhile, or
 * by as much as its clock was set forward, so this one looks every minute.
 */
export function atMoment(clock: Clock, atMs: number, run: () => void): Handle {
  let pending: Handle;
  const wait = () => {
    const leftMs = Math.max(0, atMs - clock.now());
    // A timer may fire early.
    pending = clock.schedule(Math.min(leftMs, MINUTE_MS), () => (clock.now() < atMs ? wait() : run()));
  };
  wait();
  return { dispose: () => pending.dispose() };
}
