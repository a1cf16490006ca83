interface Store {
  reset(): void;
  dispose(): void;
}

/** Stores that are made on first use, and forgotten with the account. */
export function createStoresByKey<T extends Store>() {
  const stores = new Map<string, T>();
  const endAll = (end: keyof Store) => () => {
    for (const store of stores.values()) store[end]();
    stores.clear();
  };
  return {
    all: () => stores.values(),
    peek: (key: string) => stores.get(key),
    obtain(key: string, make: () => T): T {
      const store = stores.get(key) ?? make();
      stores.set(key, store);
      return store;
    },
    lifecycle: { reset: endAll('reset'), dispose: endAll('dispose') },
  };
}
