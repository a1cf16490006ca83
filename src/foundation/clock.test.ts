import { afterEach, expect, test, vi } from 'vitest';
import { realClock } from './clock.ts';

const LONGEST_TIMER_MS = 2 ** 31 - 1;

afterEach(() => void vi.useRealTimers());

test('a delay longer than the platform’s longest timer runs once, after its full time', () => {
  vi.useFakeTimers();
  const run = vi.fn();
  const dropped = vi.fn();
  realClock.schedule(LONGEST_TIMER_MS * 1.5, run);
  const handle = realClock.schedule(LONGEST_TIMER_MS * 1.5, dropped);

  vi.advanceTimersByTime(LONGEST_TIMER_MS * 1.4);
  expect(run).not.toHaveBeenCalled();
  handle.dispose();
  vi.advanceTimersByTime(LONGEST_TIMER_MS);
  expect(run).toHaveBeenCalledOnce();
  expect(dropped).not.toHaveBeenCalled();
});

test.each([-1, Number.NaN, Infinity])('a delay of %s is refused', (delayMs) => {
  expect(() => realClock.schedule(delayMs, () => {})).toThrow(
    new RangeError('delayMs must be a finite non-negative number'),
  );
});
