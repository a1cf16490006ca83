import { createListeners, type Listeners } from '../../../foundation/ports/listeners.ts';

/** Values by key, each resolved once. Values that somebody follows stay; the rest share a budget of bytes. */
export interface ResolutionCache<T> {
  peek(key: string): T | undefined;
  /** Shares a resolution in flight, unless that is of an earlier attempt. */
  resolveOnce(key: string, attempt?: number): Promise<T>;
  /** Removes the value, unless another one has been stored since. */
  forget(key: string, value: T): void;
  subscribe(key: string, listener: () => void): () => void;
}

export interface ResolutionCacheOptions<T> {
  shouldCache(value: T): boolean;
  retention?: { inactiveByteBudget: number; sizeOf(value: T): number };
  onSettled?(key: string, value: T): void;
}

export function createResolutionCache<T>(
  resolve: (key: string) => Promise<T>,
  { shouldCache, retention, onSettled }: ResolutionCacheOptions<T>,
): ResolutionCache<T> {
  const values = new Map<string, T>();
  const inFlight = new Map<string, { attempt: number; result: Promise<T> }>();
  const subscribers = new Map<string, Listeners<[]>>();
  /** The sizes of the values that nobody follows, oldest first. */
  const inactive = new Map<string, number>();
  let inactiveBytes = 0;

  function leaveBudget(key: string): void {
    inactiveBytes -= inactive.get(key) ?? 0;
    inactive.delete(key);
  }

  function drop(key: string): void {
    leaveBudget(key);
    values.delete(key);
  }

  function enterBudget(key: string): void {
    const value = values.get(key);
    if (!retention || value === undefined || subscribers.has(key)) return;
    leaveBudget(key);
    const size = retention.sizeOf(value);
    if (size > retention.inactiveByteBudget) return drop(key);
    inactive.set(key, size);
    inactiveBytes += size;
    for (const oldest of inactive.keys()) {
      if (inactiveBytes <= retention.inactiveByteBudget) break;
      drop(oldest);
    }
  }

  function store(key: string, value: T): void {
    leaveBudget(key);
    values.set(key, value);
    onSettled?.(key, value);
    const listeners = subscribers.get(key);
    if (listeners) listeners.tell();
    else enterBudget(key);
  }

  return {
    peek: (key) => values.get(key),
    resolveOnce(key, attempt = 0) {
      const running = inFlight.get(key);
      if (running && running.attempt >= attempt) return running.result;
      const land = () => inFlight.get(key)?.result === result && inFlight.delete(key);
      const result: Promise<T> = resolve(key).then(
        (value) => {
          if (land() && shouldCache(value)) store(key, value);
          return value;
        },
        (error: unknown) => {
          land();
          throw error;
        },
      );
      inFlight.set(key, { attempt, result });
      return result;
    },
    forget(key, value) {
      if (values.get(key) !== value) return;
      drop(key);
      subscribers.get(key)?.tell();
    },
    subscribe(key, listener) {
      const listeners = subscribers.get(key) ?? createListeners();
      subscribers.set(key, listeners);
      leaveBudget(key);
      const stop = listeners.add(listener);
      return () => {
        stop();
        if (listeners.count > 0 || subscribers.get(key) !== listeners) return;
        subscribers.delete(key);
        // A view that follows again, such as after a reconnection, first stops following.
        queueMicrotask(() => enterBudget(key));
      };
    },
  };
}
