import { expect, test, vi } from 'vitest';
import { createDebouncePolicy } from './debounce.ts';
import { createIdleWatchdogPolicy } from './idleWatchdog.ts';
import { createKeyedTtlPolicy } from './keyedTtl.ts';
import { createTaskBoundaryPolicy } from './taskBoundary.ts';
import { createManualClock } from './testing/manualClock.ts';

test('a debounced call runs once calls have stopped, with the last arguments', async () => {
  const clock = createManualClock();
  const save = vi.fn();
  const saveSoon = createDebouncePolicy({ name: 'save', delayMs: 100, clock }).wrap(save);
  for (const text of ['a', 'ab', 'abc']) {
    saveSoon(text);
    await clock.advance(99);
  }
  expect(save).not.toHaveBeenCalled();
  await clock.advance(1);
  saveSoon('abcd');
  saveSoon.dispose();
  saveSoon('abcde');
  await clock.advance(1000);
  expect(save.mock.calls).toEqual([['abc']]);
});

test('a watchdog fires once after each silence, until it is disposed', async () => {
  const clock = createManualClock();
  const onIdle = vi.fn();
  const watchdog = createIdleWatchdogPolicy({ name: 'gateway-sse-stall', idleMs: 100, clock }).arm(onIdle);
  await clock.advance(80);
  watchdog.kick();
  await clock.advance(80);
  expect(onIdle).not.toHaveBeenCalled();
  await clock.advance(500);
  expect(onIdle).toHaveBeenCalledTimes(1);
  watchdog.kick();
  await clock.advance(100);
  expect(onIdle).toHaveBeenCalledTimes(2);
  watchdog.dispose();
  watchdog.kick();
  expect(clock.pendingMs()).toEqual([]);
});

test('a key has one timer, and an older handle can’t cancel it', async () => {
  const clock = createManualClock();
  const policy = createKeyedTtlPolicy({ name: 'announce', ttlMs: 100, clock });
  const expired = vi.fn();
  const first = policy.arm('bot', () => expired('first'));
  await clock.advance(50);
  policy.arm('bot', () => expired('second'));
  policy.arm('other', () => expired('other')).dispose();
  first.dispose();
  await clock.advance(100);
  expect(expired.mock.calls).toEqual([['second']]);
});

test('a microtask runs before a task, and a disposed one never runs', async () => {
  const clock = createManualClock();
  const order: string[] = [];
  createTaskBoundaryPolicy({ name: 'later', clock }).arm(() => order.push('task'));
  const soon = createTaskBoundaryPolicy({ name: 'soon', boundary: 'microtask', clock });
  soon.arm(() => order.push('disposed')).dispose();
  soon.arm(() => order.push('microtask'));
  await soon.settled();
  await clock.advance(0);
  expect(order).toEqual(['microtask', 'task']);
});
