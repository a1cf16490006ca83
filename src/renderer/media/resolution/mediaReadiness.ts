import { type CellView, createCell } from '../../../foundation/resources/cell.ts';
import { structuralEquals } from '../../../foundation/resources/structuralEquals.ts';
import type { ResolutionCache } from './resolutionCache.ts';

/** By source, how many elements show it, and how many of those have loaded or failed. */
const mounts = createCell<ReadonlyMap<string, { mounted: number; settled: number }>>(new Map());

export function countMediaElement(source: string, isSettled: boolean): () => void {
  const count = (by: 1 | -1) =>
    mounts.update((old) => {
      const { mounted = 0, settled = 0 } = old.get(source) ?? {};
      const next = new Map(old).set(source, {
        mounted: mounted + by,
        settled: settled + (isSettled ? by : 0),
      });
      if (mounted + by === 0) next.delete(source);
      return next;
    });
  count(1);
  return () => count(-1);
}

/** The sources that can be shown without a gap. */
// LATER(library): its rows of media wait for this.
export function createMediaReadiness<T>(
  cache: ResolutionCache<T>,
  sources: readonly string[],
): CellView<ReadonlySet<string>> {
  const isReady = (source: string) => {
    const counts = mounts.get().get(source);
    return counts ? counts.settled === counts.mounted : cache.peek(source) !== undefined;
  };
  let ready = new Set<string>();
  return {
    get() {
      const next = new Set(sources.filter(isReady));
      if (!structuralEquals(ready, next)) ready = next;
      return ready;
    },
    subscribe(notify) {
      const stops = [mounts.subscribe(notify), ...sources.map((source) => cache.subscribe(source, notify))];
      return () => stops.forEach((stop) => stop());
    },
  };
}
