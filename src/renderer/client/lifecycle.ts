import type { ModuleLifecycle } from './clientModule.ts';

/** A store that has some of the lifecycle's operations, or a function that ends a subscription. */
export type LifecyclePart = Partial<ModuleLifecycle> | (() => void);

/** Combines many stores into one lifecycle. They are told in their order, and disposed in reverse. */
export function combineLifecycles(...parts: readonly LifecyclePart[]): ModuleLifecycle {
  const stores = parts.map((part) => (typeof part === 'function' ? { dispose: part } : part));
  const tell = (name: 'reset' | 'connect' | 'noteReconnect' | 'noteWindowFocus') => () =>
    runAll(stores.map((store) => () => store[name]?.()));
  return {
    reset: tell('reset'),
    dispose: () => runAll(stores.toReversed().map((store) => () => store.dispose?.())),
    async restore(accountSlot) {
      await Promise.all(stores.map(async (store) => store.restore?.(accountSlot)));
    },
    ...(stores.some((store) => store.ask) && {
      ask: (accountSlot) => runAll(stores.map((store) => () => store.ask?.(accountSlot))),
    }),
    ...(stores.some((store) => store.connect) && { connect: tell('connect') }),
    ...(stores.some((store) => store.noteReconnect) && { noteReconnect: tell('noteReconnect') }),
    ...(stores.some((store) => store.noteWindowFocus) && { noteWindowFocus: tell('noteWindowFocus') }),
  };
}

/** A store that fails must not leave the others with the last account's data. */
export function runAll(steps: readonly (() => void)[]): void {
  const failures: unknown[] = [];
  for (const step of steps) {
    try {
      step();
    } catch (error) {
      failures.push(error);
    }
  }
  if (failures.length > 0) throw new AggregateError(failures, `${failures.length} stores failed`);
}
