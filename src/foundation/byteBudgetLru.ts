/** Keeps values while they fit into a budget. Those that were read longest ago go first. */
export interface ByteBudgetLru<Value> {
  get(key: string): Value | undefined;
  /** A value that is larger than the whole budget isn't kept. */
  set(key: string, value: Value): void;
  drop(key: string): void;
  clear(): void;
}

export function createByteBudgetLru<Value>(
  budget: number,
  sizeOf: (value: Value) => number,
): ByteBudgetLru<Value> {
  const kept = new Map<string, { value: Value; size: number }>();
  let total = 0;
  const drop = (key: string) => {
    total -= kept.get(key)?.size ?? 0;
    kept.delete(key);
  };
  return {
    get(key) {
      const entry = kept.get(key);
      if (!entry) return undefined;
      kept.delete(key);
      kept.set(key, entry);
      return entry.value;
    },
    set(key, value) {
      drop(key);
      const size = sizeOf(value);
      if (size > budget) return;
      kept.set(key, { value, size });
      total += size;
      for (const oldest of kept.keys()) {
        if (total <= budget) break;
        drop(oldest);
      }
    },
    drop,
    clear() {
      kept.clear();
      total = 0;
    },
  };
}
