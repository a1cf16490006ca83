/** A promise that also tells its state, so that a view can use a settled one without waiting a turn. */
export type PromiseView<T> = Promise<T> &
  ({ status: 'pending' } | { status: 'fulfilled'; value: T } | { status: 'rejected'; reason: unknown });

export function fulfilledView<T>(value: T): PromiseView<T> {
  return Object.assign(Promise.resolve(value), { status: 'fulfilled' as const, value });
}

/** A promise that is settled from outside. Only the first call counts. */
export interface PendingView<T> {
  view: PromiseView<T>;
  fulfil(value: T): void;
  reject(reason: unknown): void;
}

export function pendingView<T>(): PendingView<T> {
  const { promise, resolve, reject } = Promise.withResolvers<T>();
  const view: PromiseView<T> = Object.assign(promise, { status: 'pending' as const });
  const settle = (state: object) => {
    const isFirst = view.status === 'pending';
    if (isFirst) Object.assign<object, object>(view, state);
    return isFirst;
  };
  return {
    view,
    fulfil(value) {
      if (settle({ status: 'fulfilled', value })) resolve(value);
    },
    reject(reason) {
      if (settle({ status: 'rejected', reason })) reject(reason);
    },
  };
}
