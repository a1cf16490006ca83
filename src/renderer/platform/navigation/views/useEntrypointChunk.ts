import { useCallback, useSyncExternalStore } from 'react';
import type { ChunkLoader } from '../chunkLoader.ts';

/** The component of a view or layout, and how to load it once more, wherever it is shown. */
export function useEntrypointChunk<Component>(
  cache: ChunkLoader,
  entrypointId: string,
  loadComponent: () => Promise<{ default: Component }>,
): { component: Component; loadFailed(): boolean; retry(): Promise<void> } {
  const attempt = useSyncExternalStore(cache.subscribe, () => cache.current(entrypointId, loadComponent));
  const retry = useCallback(async () => {
    cache.retryNext(entrypointId);
    const next = cache.current(entrypointId, loadComponent);
    await next.chunk;
    // After an update its file may be gone, and only a new document asks for the new version's.
    if (next.loadFailed) location.reload();
  }, [cache, entrypointId, loadComponent]);
  return { component: attempt.Component, loadFailed: () => attempt.loadFailed, retry };
}
