/** Says among all windows which of them looks after something. The browser lets go of it when the window ends. */
export function createWindowHolds(name = 'unsaved-document') {
  const own = new Map<string, () => void>();
  const lockOf = (key: string) => `${name}:${key}`;
  const release = (key: string) => {
    own.get(key)?.();
    own.delete(key);
  };
  return {
    take(key: string): void {
      if (own.has(key)) return;
      const { promise, resolve } = Promise.withResolvers<void>();
      own.set(key, resolve);
      // It waits while another window has the same.
      navigator.locks.request(lockOf(key), () => promise).catch(() => {});
    },
    release,
    releaseAll: () => [...own.keys()].forEach(release),
    isFree: (key: string): Promise<boolean> =>
      navigator.locks.request(lockOf(key), { ifAvailable: true }, (lock) => lock !== null),
  };
}
