/** Says among all windows which of them looks after something. The browser lets go of it when the window ends. */
export function createWindowHolds(name: string) {
  const own = new Map<string, () => void>();
  const lockOf = (key: string) => `${name}:${key}`;
  const release = (key: string) => {
    own.get(key)?.();
    own.delete(key);
  };
  return {
    /** While another window has the same, this one waits for it. */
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
    isFree: (key: string): Promise<boolean> =>
      navigator.locks.request(lockOf(key), { ifAvailable: true }, (lock) => lock !== null),
  };
}

export type WindowHolds = ReturnType<typeof createWindowHolds>;
