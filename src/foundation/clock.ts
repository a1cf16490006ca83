import { requireDuration } from './timing/parameters.ts';

export interface Handle {
  /** Cancels what the handle stands for. Disposing twice is harmless. */
  dispose(): void;
}

/** The one source of time. Everything timed takes a clock, and uses `realClock` unless given another. */
export interface Clock {
  /** Wall-clock milliseconds. */
  now(): number;
  /** Never goes back; every interval is measured on it. */
  monotonicNow(): number;
  schedule(delayMs: number, run: () => void, options?: ScheduleOptions): Handle;
}

export interface ScheduleOptions {
  /** Timers let a process end by default. */
  keepEventLoopAlive?: boolean;
}

/** The longest wait that the platform's timers can hold. */
const LONGEST_TIMER_MS = 2_147_483_647;

export const realClock: Clock = {
  now: () => Date.now(),
  monotonicNow: () => performance.now(),
  schedule(delayMs, run, options = {}) {
    requireDuration('delayMs', delayMs);
    let timer: ReturnType<typeof setTimeout> | undefined;
    const wait = (remainingMs: number) => {
      const chunkMs = Math.min(remainingMs, LONGEST_TIMER_MS);
      const next = () => (remainingMs > chunkMs ? wait(remainingMs - chunkMs) : run());
      timer = setTimeout(next, chunkMs);
      if (!options.keepEventLoopAlive) letProcessEnd(timer);
    };
    wait(delayMs);
    return { dispose: () => clearTimeout(timer) };
  },
};

/** Pages number their timers; only Node's can be released. */
function letProcessEnd(timer: ReturnType<typeof setTimeout>): void {
  if (typeof timer === 'object') timer.unref();
}

export const elapsedMs = (startedAt: number, now: number): number => now - startedAt;

/** Like any timer, the wait lets a process end in the meantime unless the options say otherwise. */
export const delayWith = (clock: Clock, delayMs: number, options?: ScheduleOptions): Promise<void> =>
  new Promise((resolve) => clock.schedule(delayMs, resolve, options));
