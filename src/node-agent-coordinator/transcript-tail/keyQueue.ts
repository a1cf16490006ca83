export interface KeyQueue {
  /** Runs once everything that was queued before under the same key has ended. */
  run<T>(key: string, task: () => Promise<T>): Promise<T>;
  isBusy(key: string): boolean;
}

export function createKeyQueue(): KeyQueue {
  const last = new Map<string, Promise<void>>();
  return {
    run(key, task) {
      const done = (last.get(key) ?? Promise.resolve()).then(task);
      const ended = done.then(
        () => {},
        () => {},
      );
      last.set(key, ended);
      void ended.then(() => {
        if (last.get(key) === ended) last.delete(key);
      });
      return done;
    },
    isBusy: (key) => last.has(key),
  };
}
