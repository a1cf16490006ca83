import { onAbort } from '../../../foundation/timing/abort.ts';

/** One read for all who want the same. It is cancelled once none of them waits any more. */
export interface SharedRead<Value> {
  join(signal: AbortSignal): Promise<Value>;
}

export function createSharedRead<Value>(start: (signal: AbortSignal) => Promise<Value>): SharedRead<Value> {
  const reading = new AbortController();
  const result = start(reading.signal);
  result.catch(() => {});
  let waiting = 0;
  return {
    async join(signal) {
      signal.throwIfAborted();
      waiting++;
      const left = Promise.withResolvers<never>();
      const listener = onAbort(signal, () => {
        left.reject(signal.reason);
        if (--waiting === 0) reading.abort(signal.reason);
      });
      try {
        return await Promise.race([result, left.promise]);
      } finally {
        listener.dispose();
      }
    },
  };
}
