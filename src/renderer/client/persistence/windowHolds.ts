/** Decides which of all windows looks after something. The browser releases the hold when the window ends. */
export function createWindowHolds(name: string) {
  const own = new Map<string, () => void>();
  const lockOf = (key: string) => `${name}:${key}`;
  const release = (key: string) => {
    own.get(key)?.();
    own.delete(key);
  };
  return {
    /** While another window holds the key, this one waits for it. */
    take(key: string, onTaken?: () => void): void {
      if (own.has(key)) return;
      const { promise, resolve } = Promise.withResolvers<void>();
      own.set(key, resolve);
      const hold = () => {
        if (own.get(key) === resolve) onTaken?.();
        return promise;
      };
      navigator.locks.request(lockOf(key), hold).catch(() => {});
    },
    release,
    releaseAll: () => [...own.keys()].forEach(release),
    /** Whether this window has it from now on. Two that ask at once never both get it. */
    takeIfFree(key: string): Promise<boolean> {
      const { promise: isTaken, resolve: answer } = Promise.withResolvers<boolean>();
      const { promise, resolve } = Promise.withResolvers<void>();
      const hold = (lock: Lock | null) => {
        const isOwn = lock !== null && !own.has(key);
        answer(isOwn);
        if (!isOwn) return;
        own.set(key, resolve);
        return promise;
      };
      navigator.locks.request(lockOf(key), { ifAvailable: true }, hold).catch(() => answer(false));
      return isTaken;
    },
    /** Whether a window waits for it. */
    isWanted: async (key: string): Promise<boolean> =>
      ((await navigator.locks.query()).pending ?? []).some(({ name }) => name === lockOf(key)),
    /** Resolves once no window has it, if only for a moment. */
    whenFree: (key: string): Promise<void> => navigator.locks.request(lockOf(key), () => {}),
  };
}

export type WindowHolds = ReturnType<typeof createWindowHolds>;
