import { useCallback, useSyncExternalStore } from 'react';
import type { ChunkLoader } from '../chunkLoader.ts';

/** The component of a view or layout, and how to load it once more, wherever it is shown. */
export function useEntrypointChunk<Component>(
  cache: ChunkLoader,
  entrypointId: string,
  loadComponent: () => Promise<{ default: Component }>,
): { component: Component; loadFailed(): boolean; retry(): void } {
  const attempt = useSyncExternalStore(cache.subscribe, () => cache.current(entrypointId, loadComponent));
  const retry = useCallback(() => cache.retryNext(entrypointId), [cache, entrypointId]);
  return { component: attempt.Component, loadFailed: () => attempt.loadFailed, retry };
}
