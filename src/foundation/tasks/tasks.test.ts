import { expect, test } from 'vitest';
import { createStaleGuard } from './staleGuard.ts';
import { createKeyedTaskQueue, createTaskQueue } from './taskQueue.ts';

test('a task waits for the one before it, also when that fails', async () => {
  const queue = createTaskQueue();
  const gate = Promise.withResolvers<void>();
  const order: string[] = [];
  const first = queue.run(() => gate.promise.finally(() => order.push('first')));
  void queue.run(() => order.push('second'));
  gate.reject(new Error('no'));
  await expect(first).rejects.toThrow('no');
  await queue.settled();
  expect(order).toEqual(['first', 'second']);
});

test('a key waits only for itself, and is busy until its last task has ended', async () => {
  const queue = createKeyedTaskQueue();
  const gate = Promise.withResolvers<void>();
  const first = queue.run('a', () => 1);
  void queue.run('a', () => gate.promise);
  await Promise.all([first, queue.run('b', () => 2)]);
  expect(queue.isBusy('a')).toBe(true);
  gate.resolve();
  await queue.settled();
  expect(queue.isBusy('a')).toBe(false);
});

test('work is stale once it is superseded or invalidated, but not by being watched', () => {
  const guard = createStaleGuard();
  const checks = [guard.watch(), guard.supersede(), guard.watch()];
  expect(checks.map((isStale) => isStale())).toEqual([true, false, false]);
  guard.invalidate();
  expect(checks.map((isStale) => isStale())).toEqual([true, true, true]);
});
