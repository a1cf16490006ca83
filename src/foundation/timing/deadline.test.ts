import { expect, test } from 'vitest';
import { createDeadlinePolicy, DeadlineExceededError } from './deadline.ts';
import { createManualClock } from './testing/manualClock.ts';

const settledLate = () => new Promise<never>(() => {});

test('when time runs out, the run fails and the operation is told why', async () => {
  const clock = createManualClock();
  const policy = createDeadlinePolicy({ name: 'library-excerpt.read-deadline', timeoutMs: 50, clock });
  let toldWhy: unknown;
  const run = policy.run((signal) => {
    return new Promise((_, reject) => {
      signal.addEventListener('abort', () => {
        toldWhy = signal.reason;
        reject(new Error('the operation was stopped'));
      });
    });
  });
  const failure = run.catch((error: unknown) => error);

  await clock.advance(50);
  expect(await failure).toBeInstanceOf(DeadlineExceededError);
  expect(await failure).toMatchObject({
    code: 'deadline_exceeded',
    policyName: 'library-excerpt.read-deadline',
    message: 'Deadline exceeded for library-excerpt.read-deadline',
  });
  expect(toldWhy).toBe(await failure);
});

test("the caller's cancellation comes with the caller's reason", async () => {
  const clock = createManualClock();
  const policy = createDeadlinePolicy({ name: 'read', timeoutMs: 50, clock });
  const caller = new AbortController();
  let inner: AbortSignal | undefined;
  const run = policy.run((signal) => {
    inner = signal;
    return settledLate();
  }, caller.signal);
  const reason = new Error('the page closed');
  caller.abort(reason);

  await expect(run).rejects.toBe(reason);
  expect(inner?.reason).toBe(reason);
  expect(clock.pendingMs()).toEqual([]);
  await expect(policy.run(() => 'not begun', caller.signal)).rejects.toBe(reason);
});

test('an operation in time gives its result, and leaves no timer behind', async () => {
  const clock = createManualClock();
  const policy = createDeadlinePolicy({ name: 'read', timeoutMs: 50, clock });
  await expect(policy.run(async () => 'text')).resolves.toBe('text');
  const fault = new Error('no such file');
  await expect(
    policy.run(() => {
      throw fault;
    }),
  ).rejects.toBe(fault);
  expect(clock.pendingMs()).toEqual([]);
});
