/** Lets a caller wait for a list that was read after the last write which answered without a new one. */
export function createListingWaiters<State>() {
  const waiting = new Set<{ floor: number; resolve(state: State | undefined): void }>();
  let started = 0;
  let installed = 0;
  let floor = 0;
  return {
    startRead: () => ++started,
    noteDeferredWrite() {
      floor = started;
    },
    noteReadInstalled(read: number, state: State) {
      installed = read;
      for (const waiter of waiting) if (waiter.floor < read) waiter.resolve(state);
    },
    whenListed(signal: AbortSignal, current: State | undefined): Promise<State | undefined> {
      if (installed > floor && current !== undefined) return Promise.resolve(current);
      if (signal.aborted) return Promise.resolve(undefined);
      return new Promise((resolve) => {
        const end = () => waiter.resolve(undefined);
        const waiter = {
          floor,
          resolve(state: State | undefined) {
            waiting.delete(waiter);
            signal.removeEventListener('abort', end);
            resolve(state);
          },
        };
        waiting.add(waiter);
        signal.addEventListener('abort', end);
      });
    },
    release() {
      for (const waiter of waiting) waiter.resolve(undefined);
    },
  };
}
