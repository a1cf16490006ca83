import { useCallback, useMemo, useSyncExternalStore } from 'react';
import type { ResolutionCache } from './resolutionCache.ts';

/** Binds one view to one key. A result that the cache doesn't keep is kept here, so that the next view asks again. */
export function bindResolution<T>(cache: ResolutionCache<T>, key: string) {
  let uncached: T | null = null;
  return {
    get: (): T | null => cache.peek(key) ?? uncached,
    connect(notify: () => void, isEnabled: boolean, attempt: number): () => void {
      const stop = cache.subscribe(key, notify);
      let isConnected = true;
      const keep = (value: T | null) => {
        if (!isConnected || cache.peek(key) !== undefined || value === uncached) return;
        uncached = value;
        notify();
      };
      if (isEnabled && cache.peek(key) === undefined) {
        keep(null);
        // Resolvers report their own failures.
        cache.resolveOnce(key, attempt).then(keep, () => {});
      }
      return () => {
        isConnected = false;
        stop();
      };
    },
  };
}

export function useResolution<T>(
  cache: ResolutionCache<T>,
  key: string,
  isEnabled = true,
  attempt = 0,
): T | null {
  const binding = useMemo(() => bindResolution(cache, key), [cache, key]);
  const connect = useCallback(
    (notify: () => void) => binding.connect(notify, isEnabled, attempt),
    [binding, isEnabled, attempt],
  );
  return useSyncExternalStore(connect, binding.get);
}
