/** Ends a subscription. Calling it again does nothing. */
export type Stop = () => void;

export interface Listeners<Facts extends unknown[]> {
  readonly count: number;
  /** The same function may listen twice. */
  add(fn: (...facts: Facts) => void): Stop;
  /** In the order of arrival. One that throws keeps no other from hearing; its error ends up uncaught. */
  tell(...facts: Facts): void;
  clear(): void;
}

export function createListeners<Facts extends unknown[] = []>(): Listeners<Facts> {
  const all = new Set<{ fn: (...facts: Facts) => void }>();
  return {
    get count() {
      return all.size;
    },
    add(fn) {
      let listener: { fn: typeof fn } | null = { fn };
      all.add(listener);
      return () => {
        if (listener) all.delete(listener);
        // Across a bridge, `fn` may hold this function, and no collection sees both sides.
        listener = null;
      };
    },
    tell(...facts) {
      for (const listener of [...all]) {
        // An earlier listener may have ended this one's subscription.
        if (!all.has(listener)) continue;
        try {
          listener.fn(...facts);
        } catch (error) {
          queueMicrotask(() => {
            throw error;
          });
        }
      }
    },
    clear: () => all.clear(),
  };
}

/** Listeners by the name of what happened. */
export interface Events<Name extends string, Facts extends unknown[]> {
  on(what: Name, fn: (...facts: Facts) => void): Stop;
  once(what: Name, fn: (...facts: Facts) => void): Stop;
  tell(what: Name, ...facts: Facts): void;
  clear(): void;
}

export function createEvents<Name extends string, Facts extends unknown[] = []>(): Events<Name, Facts> {
  const listeners = createListeners<[Name, ...Facts]>();
  const on: Events<Name, Facts>['on'] = (name, fn) =>
    listeners.add((what, ...facts) => {
      if (what === name) fn(...facts);
    });
  return {
    on,
    once(name, fn) {
      const stop = on(name, (...facts) => {
        stop();
        fn(...facts);
      });
      return stop;
    },
    tell: listeners.tell,
    clear: listeners.clear,
  };
}
