import { createCell } from '../../../foundation/resources/cell.ts';
import type { Store } from '../stores/sharedSubscription.ts';

export interface Cover {
  /** The name of what covers, for reports and tests. */
  surface: string;
  /** The shell regions that lie behind it. */
  regions: ReadonlySet<string>;
}

/** Knows which regions of the window lie behind a surface and so take no part. */
export interface ShellCovers {
  /** The returned function takes exactly this cover away. */
  cover(cover: Cover): () => void;
  covered(): ReadonlySet<string>;
  coveringSurfaces(region: string): string[];
  /** Tells of each change of the covered set. */
  subscribe(listener: () => void): () => void;
  /** The same set, for hooks. */
  readonly regions: Store<ReadonlySet<string>>;
  /** Records that a region's element has become hidden, or interactive again. */
  settle(region: string, isHidden: boolean): void;
  isHidden(region: string): boolean;
  /** Resolves when the region's content can take the focus. */
  whenInteractive(region: string): Promise<void>;
}

export function createShellCovers(): ShellCovers {
  const covers = new Map<symbol, Cover>();
  const regions = createCell<ReadonlySet<string>>(new Set(), { name: 'shell.covered-regions' });
  const hidden = new Set<string>();
  const interactiveWaiters = new Map<string, (() => void)[]>();

  // The cell compares sets by their members, so it tells of real changes only.
  const recompute = () => regions.set(new Set([...covers.values()].flatMap((cover) => [...cover.regions])));

  return {
    regions,
    cover(cover) {
      const key = Symbol(cover.surface);
      covers.set(key, cover);
      recompute();
      return () => {
        if (covers.delete(key)) recompute();
      };
    },
    covered: regions.get,
    coveringSurfaces: (region) =>
      [...covers.values()].filter((cover) => cover.regions.has(region)).map((cover) => cover.surface),
    subscribe: regions.subscribe,
    settle(region, isHidden) {
      if (isHidden) {
        hidden.add(region);
        return;
      }
      hidden.delete(region);
      const waiters = interactiveWaiters.get(region) ?? [];
      interactiveWaiters.delete(region);
      for (const resume of waiters) resume();
    },
    isHidden: (region) => hidden.has(region),
    whenInteractive(region) {
      if (!hidden.has(region)) return Promise.resolve();
      const { promise, resolve } = Promise.withResolvers<void>();
      interactiveWaiters.set(region, [...(interactiveWaiters.get(region) ?? []), resolve]);
      return promise;
    },
  };
}

/** The covers of this page. */
export const shellCovers: ShellCovers = createShellCovers();
