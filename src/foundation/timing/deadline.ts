import { type Clock, type Handle, realClock } from '../clock.ts';
import { abortFailure, onAbort, raceWithAbort } from './abort.ts';
import { requireDuration, requirePolicyName } from './parameters.ts';

export class DeadlineExceededError extends Error {
  readonly code = 'deadline_exceeded';
  readonly policyName: string;

  constructor(policyName: string) {
    super(`Deadline exceeded for ${policyName}`);
    this.name = 'DeadlineExceededError';
    this.policyName = policyName;
  }
}

export interface DeadlineParameters {
  name: string;
  timeoutMs: number;
  clock?: Clock;
}

export interface DeadlinePolicy {
  readonly name: string;
  /** The operation is expected to stop when its signal is cancelled; what it delivers later is dropped. */
  run<T>(operation: (signal: AbortSignal) => T | PromiseLike<T>, callerSignal?: AbortSignal): Promise<T>;
}

export function createDeadlinePolicy({
  name,
  timeoutMs,
  clock = realClock,
}: DeadlineParameters): DeadlinePolicy {
  requirePolicyName(name);
  requireDuration('timeoutMs', timeoutMs);

  return {
    name,
    async run(operation, callerSignal) {
      if (callerSignal?.aborted) throw abortFailure(name, callerSignal);
      const inner = new AbortController();
      const caller = onAbort(callerSignal, () => inner.abort(abortFailure(name, callerSignal)));
      let timer: Handle | undefined;
      try {
        return await raceWithAbort(name, inner.signal, () => {
          const work = operation(inner.signal);
          timer = clock.schedule(timeoutMs, () => inner.abort(new DeadlineExceededError(name)));
          return work;
        });
      } finally {
        timer?.dispose();
        caller.dispose();
      }
    },
  };
}
