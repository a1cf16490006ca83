/** Tells whether a value that was read may be older than a write that began or ended meanwhile. */
export interface PendingEpochCounter {
  /** Returns a function that ends the write. Calling it twice is harmless. */
  begin(): () => void;
  /** The counter's value, to be taken before a read. */
  snapshot(): number;
  isStale(snapshot: number): boolean;
  /** Writes that are still under way no longer count. */
  reset(): void;
}

export function createPendingEpochCounter(): PendingEpochCounter {
  let epoch = 0;
  let pending = new Set<object>();
  return {
    begin() {
      const write = {};
      const writes = pending;
      epoch += 1;
      writes.add(write);
      return () => {
        if (writes.delete(write) && writes === pending && writes.size === 0) epoch += 1;
      };
    },
    snapshot: () => epoch,
    isStale: (snapshot) => pending.size > 0 || snapshot !== epoch,
    reset() {
      pending = new Set();
      epoch += 1;
    },
  };
}
