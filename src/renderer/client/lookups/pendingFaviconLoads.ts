import type { Clock, Handle } from '../../../foundation/clock.ts';
import { type CellView, createCell } from '../../../foundation/resources/cell.ts';
import { createDelayPolicy } from '../../../foundation/timing/delay.ts';

/** Favicons that failed to load. Views hide them, and show one again when it leaves the set. */
export interface PendingFaviconLoads {
  pending: CellView<ReadonlySet<string>>;
  /** The key is the favicon's address. */
  notePending(key: string): void;
  noteReconnect(): void;
  noteWindowFocus(): void;
  reset(): void;
  dispose(): void;
}

export interface FaviconLoadDeps {
  clock: Clock;
  loadsImage?(key: string): Promise<boolean>;
  isDocumentVisible?(): boolean;
}

const RETRY_MS = 30_000;

const loadsInPage = (src: string) =>
  Object.assign(new Image(), { src })
    .decode()
    .then(
      () => true,
      () => false,
    );

export function createPendingFaviconLoads({
  clock,
  loadsImage = loadsInPage,
  isDocumentVisible = () => document.visibilityState === 'visible',
}: FaviconLoadDeps): PendingFaviconLoads {
  const pending = createCell<ReadonlySet<string>>(new Set(), { name: 'pendingFaviconLoads' });
  const delay = createDelayPolicy({ name: 'favicon-retry', delayMs: RETRY_MS, clock });
  const timers = new Map<string, Handle>();

  function schedule(key: string): void {
    timers.get(key)?.dispose();
    timers.set(
      key,
      delay.arm(() => void retry(key)),
    );
  }

  async function retry(key: string): Promise<void> {
    timers.delete(key);
    if (!isDocumentVisible()) return;
    const isLoaded = await loadsImage(key);
    if (!pending.get().has(key)) return;
    if (isLoaded) pending.update((keys) => keys.difference(new Set([key])));
    else schedule(key);
  }

  function clear(): void {
    for (const timer of timers.values()) timer.dispose();
    timers.clear();
    pending.set(new Set());
  }

  return {
    pending,
    notePending(key) {
      if (pending.get().has(key)) return;
      pending.update((keys) => new Set(keys).add(key));
      schedule(key);
    },
    noteWindowFocus() {
      for (const key of pending.get()) if (!timers.has(key)) schedule(key);
    },
    noteReconnect: clear,
    reset: clear,
    dispose: clear,
  };
}
