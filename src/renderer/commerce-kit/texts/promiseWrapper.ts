export type SettledResult<T> = { status: 'fulfilled'; value: T } | { status: 'rejected'; reason: unknown };

/** A promise that remembers how it ended, so that views needn't wait for what is already there. */
export interface PromiseWrapper<T> {
  readonly promise: Promise<T>;
  readonly settled: SettledResult<T> | null;
}

export function fromPromise<T>(promise: Promise<T>): PromiseWrapper<T> {
  const wrapper: { promise: Promise<T>; settled: SettledResult<T> | null } = { promise, settled: null };
  promise.then(
    (value) => {
      wrapper.settled = { status: 'fulfilled', value };
    },
    (reason: unknown) => {
      wrapper.settled = { status: 'rejected', reason };
    },
  );
  return wrapper;
}

export const fromResolved = <T>(value: T): PromiseWrapper<T> => ({
  promise: Promise.resolve(value),
  settled: { status: 'fulfilled', value },
});

/** Suspends the view that reads it while the promise is pending. A failure counts as an answer, too. */
export function readPromiseWrapperResult<T>({ promise, settled }: PromiseWrapper<T>): SettledResult<T> {
  // React waits for what a view throws, and then tries again.
  if (!settled) throw promise;
  return settled;
}

/** The same, for views that leave a failure to the next boundary. */
export function readPromiseWrapper<T>(wrapper: PromiseWrapper<T>): T {
  const result = readPromiseWrapperResult(wrapper);
  if (result.status === 'rejected') throw result.reason;
  return result.value;
}
