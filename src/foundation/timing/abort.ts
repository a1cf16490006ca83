import type { Handle } from '../clock.ts';

/** What a wait or a run fails with when it is cancelled: the canceller's own reason, where there is one. */
export function abortFailure(policyName: string, signal?: AbortSignal): unknown {
  return signal?.reason ?? new DOMException(`Operation aborted for ${policyName}`, 'AbortError');
}

/** Runs once when the signal is cancelled, at once when it is already. */
export function onAbort(signal: AbortSignal | undefined, run: () => void): Handle {
  if (signal?.aborted) run();
  else signal?.addEventListener('abort', run, { once: true });
  return { dispose: () => signal?.removeEventListener('abort', run) };
}

/** Settles with the work or with the cancellation, whichever comes first. The loser's outcome is dropped. */
export async function raceWithAbort<T>(
  policyName: string,
  signal: AbortSignal,
  work: () => T | PromiseLike<T>,
): Promise<T> {
  const cancelled = Promise.withResolvers<never>();
  // Work that throws at once leaves nobody to see this rejection.
  cancelled.promise.catch(() => {});
  // This listens before the work does, so that the cancellation wins over the failure that it causes in the work.
  const listener = onAbort(signal, () => cancelled.reject(abortFailure(policyName, signal)));
  try {
    return await Promise.race([work(), cancelled.promise]);
  } finally {
    listener.dispose();
  }
}
