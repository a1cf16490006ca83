import { expect, test } from 'vitest';
import { backoffDelayWindow } from './backoff.ts';
import { createRetryPolicy, type RetryParameters } from './retry.ts';
import { createManualClock } from './testing/manualClock.ts';

const pace = { name: 'gateway-connect', initialDelayMs: 2000, maxDelayMs: 16_000 };
const fault = new Error('refused');

test('the waits double up to their maximum, and the last failure is the cause', async () => {
  const clock = createManualClock();
  const attempts: number[] = [];
  const run = createRetryPolicy({ ...pace, maxAttempts: 5, clock }).runWithRetry((attempt) => {
    attempts.push(attempt);
    throw fault;
  });
  const failure = run.catch((error: unknown) => error);
  for (const waitMs of [2000, 4000, 8000, 16_000]) {
    await clock.advance(0);
    expect(clock.pendingMs()).toEqual([waitMs]);
    await clock.advance(waitMs);
  }
  expect(await failure).toMatchObject({
    code: 'retry_exhausted',
    attempts: 5,
    cause: fault,
    message: 'Retry exhausted for gateway-connect after 5 attempts',
  });
  expect(attempts).toEqual([1, 2, 3, 4, 5]);
});

test('a later success is the result, and a refused failure comes through as it is', async () => {
  const clock = createManualClock();
  const policy = createRetryPolicy({
    ...pace,
    maxAttempts: 5,
    shouldRetry: (failure) => failure === fault,
    clock,
  });
  const run = policy.runWithRetry(async (attempt) => {
    if (attempt < 3) throw fault;
    return attempt;
  });
  await clock.advance(6000);
  await expect(run).resolves.toBe(3);

  const other = new Error('forbidden');
  await expect(policy.runWithRetry(() => Promise.reject(other))).rejects.toBe(other);
});

test('the signal ends a run at once, during an attempt and during a wait', async () => {
  const clock = createManualClock();
  const policy = createRetryPolicy({ ...pace, mode: 'until-signal', clock });
  for (const attempt of [() => new Promise(() => {}), () => Promise.reject(fault)]) {
    const caller = new AbortController();
    const run = policy.runWithRetry(attempt, caller.signal);
    const failure = run.catch((error: unknown) => error);
    await clock.advance(100);
    caller.abort('signed out');
    expect(await failure).toBe('signed out');
    expect(clock.pendingMs()).toEqual([]);
  }
  await expect(policy.runWithRetry(() => 1)).rejects.toThrow(
    'gateway-connect: runWithRetry needs the signal that ends an until-signal policy',
  );
});

test('a disposed or aborted wait rejects, and the rejection needs no handler', async () => {
  const clock = createManualClock();
  const policy = createRetryPolicy({ ...pace, maxAttempts: 2, clock });
  policy.schedule(1).dispose();
  const wait = policy.schedule(1);
  wait.dispose();
  await expect(wait.elapsed).rejects.toMatchObject({
    name: 'AbortError',
    message: 'Operation aborted for gateway-connect',
  });
  await expect(policy.schedule(1, AbortSignal.abort('closed')).elapsed).rejects.toBe('closed');
  expect(clock.pendingMs()).toEqual([]);
});

test.each([
  ['equal jitter keeps at least half', 'equal', 1, undefined, [1000, 2000]],
  ['full jitter may take all', 'full', 2, undefined, [0, 4000]],
  ['a hint replaces the wait, up to the maximum', 'full', 1, ['replace', 30_000], [16_000, 16_000]],
  ['a minimum raises the window', 'equal', 1, ['minimum', 6000], [6000, 9000]],
  ['a minimum below the window changes nothing', 'equal', 3, ['minimum', 100], [4000, 8000]],
  ['late attempts stay at the maximum', 'none', 5000, undefined, [16_000, 16_000]],
] as const)('%s', (_, jitter, attempt, hint, [lowMs, highMs]) => {
  const backoff = { ...pace, backoffFactor: 2, jitter };
  const delayHint = hint && { kind: hint[0], delayMs: hint[1] };
  expect(backoffDelayWindow(backoff, attempt, delayHint)).toEqual({ lowMs, highMs });
});

test.each<[Partial<RetryParameters>, string]>([
  [{ name: 'Gateway' }, 'name must be lowercase segments joined by "-" or ".", got "Gateway"'],
  [
    { name: 'gateway--connect' },
    'name must be lowercase segments joined by "-" or ".", got "gateway--connect"',
  ],
  [{ initialDelayMs: -1 }, 'initialDelayMs must be a finite non-negative number'],
  [{ maxAttempts: 0 }, 'maxAttempts must be a positive integer below Number.MAX_SAFE_INTEGER'],
  [{ maxDelayMs: 1999 }, 'gateway-connect: maxDelayMs must be at least initialDelayMs'],
  [{ backoffFactor: 0.5 }, 'gateway-connect: backoffFactor must be a finite number at least 1'],
])('%o is refused when the policy is made', (fault, message) => {
  const parameters = { ...pace, maxAttempts: 3, ...fault } as RetryParameters;
  expect(() => createRetryPolicy(parameters)).toThrow(message);
});
