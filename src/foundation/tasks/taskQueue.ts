/** Runs tasks one after the other. A task that fails tells its own caller, and holds up nobody. */
export interface TaskQueue {
  run<T>(task: () => Promise<T> | T): Promise<T>;
  /** Resolves when everything queued so far has ended. Never rejects. */
  settled(): Promise<void>;
}

const ignore = () => {};

export function createTaskQueue(): TaskQueue {
  let last = Promise.resolve();
  return {
    run(task) {
      const result = last.then(task);
      last = result.then(ignore, ignore);
      return result;
    },
    settled: () => last,
  };
}

/** One queue for each key, kept only while it has tasks. */
export interface KeyedTaskQueue {
  run<T>(key: string, task: () => Promise<T> | T): Promise<T>;
  isBusy(key: string): boolean;
  /** Resolves when everything queued so far, under any key, has ended. Never rejects. */
  settled(): Promise<void>;
}

export function createKeyedTaskQueue(): KeyedTaskQueue {
  const last = new Map<string, Promise<void>>();
  return {
    run(key, task) {
      const result = (last.get(key) ?? Promise.resolve()).then(task);
      const ended = result.then(ignore, ignore);
      last.set(key, ended);
      void ended.then(() => {
        if (last.get(key) === ended) last.delete(key);
      });
      return result;
    },
    isBusy: (key) => last.has(key),
    settled: () => Promise.all(last.values()).then(ignore),
  };
}
