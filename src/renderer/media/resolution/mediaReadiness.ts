import { type CellView, createCell } from '../../../foundation/resources/cell.ts';
import type { ResolvedMedia } from './mediaCaches.ts';
import type { ResolutionCache } from './resolutionCache.ts';

interface MountedCount {
  mounted: number;
  settled: number;
}

/** Counts the elements that show each source, and those of them that have loaded or failed. */
export function createMediaMounts() {
  const counts = createCell<ReadonlyMap<string, MountedCount>>(new Map(), { name: 'media-mounts' });
  const add = (source: string, change: MountedCount) =>
    counts.update((before) => {
      const { mounted = 0, settled = 0 } = before.get(source) ?? {};
      const next = { mounted: mounted + change.mounted, settled: settled + change.settled };
      const after = new Map(before).set(source, next);
      if (next.mounted === 0) after.delete(source);
      return after;
    });
  return {
    counts: counts as CellView<ReadonlyMap<string, MountedCount>>,
    mount(source: string) {
      let isSettled = false;
      add(source, { mounted: 1, settled: 0 });
      return {
        settle() {
          if (!isSettled) add(source, { mounted: 0, settled: 1 });
          isSettled = true;
        },
        unmount: () => add(source, { mounted: -1, settled: isSettled ? -1 : 0 }),
      };
    },
  };
}

/** The sources that can be shown without a gap. The set stays the same object until its members change. */
export function createMediaReadiness(
  cache: Pick<ResolutionCache<ResolvedMedia>, 'peek' | 'subscribe'>,
  mounts: CellView<ReadonlyMap<string, MountedCount>>,
  sources: readonly string[],
): CellView<ReadonlySet<string>> {
  const isReady = (source: string) => {
    const count = mounts.get().get(source);
    return count ? count.settled >= count.mounted : cache.peek(source) !== undefined;
  };
  let ready: ReadonlySet<string> = new Set();
  const read = () => {
    const next = new Set(sources.filter(isReady));
    if (next.size !== ready.size || next.difference(ready).size > 0) ready = next;
    return ready;
  };
  return {
    get: read,
    subscribe(notify) {
      let told = read();
      const update = () => {
        if (read() === told) return;
        told = ready;
        notify();
      };
      const stops = [mounts.subscribe(update), ...sources.map((source) => cache.subscribe(source, update))];
      return () => stops.forEach((stop) => stop());
    },
  };
}
