import { onAbort } from '../../../foundation/timing/abort.ts';

const MOST_AT_ONCE = 2;

interface Waiting {
  key: string;
  askers: Set<AbortSignal>;
  done: PromiseWithResolvers<void>;
}

/** Reads ahead of need, two at a time. One that nobody wants any more before its turn comes is never begun. */
export function createPrefetches(read: (key: string) => Promise<void>) {
  let waiting: Waiting[] = [];
  const running = new Map<string, Promise<void>>();
  let isDisposed = false;

  function runNext(): void {
    while (running.size < MOST_AT_ONCE && !isDisposed) {
      const next = waiting.shift();
      if (!next) return;
      const reading = read(next.key).finally(() => {
        running.delete(next.key);
        next.done.resolve();
        runNext();
      });
      running.set(next.key, reading);
    }
  }
  const dropAll = () => {
    for (const { done } of waiting) done.resolve();
    waiting = [];
  };

  return {
    async request(key: string, signal: AbortSignal): Promise<void> {
      if (isDisposed || signal.aborted) return;
      const underWay = running.get(key);
      if (underWay) return underWay;
      let record = waiting.find((one) => one.key === key);
      if (!record) waiting.push((record = { key, askers: new Set(), done: Promise.withResolvers() }));
      const asked = record;
      asked.askers.add(signal);
      const leaving = onAbort(signal, () => {
        if (!asked.askers.delete(signal) || asked.askers.size > 0 || !waiting.includes(asked)) return;
        waiting = waiting.filter((one) => one !== asked);
        asked.done.resolve();
      });
      runNext();
      await asked.done.promise;
      leaving.dispose();
    },
    /** Reads under way still count towards the limit, since their calls go on. */
    reset: dropAll,
    dispose() {
      isDisposed = true;
      dropAll();
    },
  };
}
