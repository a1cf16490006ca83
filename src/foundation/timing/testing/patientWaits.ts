import { inject, vi } from 'vitest';

declare module 'vitest' {
  interface ProvidedContext {
    longestWaitMs: number;
  }
}

/**
 * Without a limit of their own, `vi.waitFor` and `vi.waitUntil` give up after a second. On a busy machine a process or
 * a socket can need longer, and the test runner has no setting for them, as it has for `expect.poll`.
 */
const LIMIT_MS = inject('longestWaitMs');

type Options = number | { timeout?: number; interval?: number };

const patiently =
  <Check, Answer>(wait: (check: Check, options?: Options) => Answer) =>
  (check: Check, options: Options = {}) =>
    wait(check, typeof options === 'number' ? options : { timeout: LIMIT_MS, ...options });

// This file runs again before each file of tests, and they share `vi`.
if (!('isPatient' in vi))
  Object.assign(vi, { isPatient: true, waitFor: patiently(vi.waitFor), waitUntil: patiently(vi.waitUntil) });
