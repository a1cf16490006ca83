import {
  type DefaultError,
  type QueryClient,
  QueryObserver,
  type QueryObserverOptions,
} from '@tanstack/query-core';
import type { ReadObserver, ReadSnapshot } from '../../client/credits/prepaid.ts';

/** Watches one cached read, and reads again when the user comes back to the window. */
export function createReadObserver<T>(
  queryClient: QueryClient,
  options: QueryObserverOptions<T, DefaultError, T>,
): ReadObserver<T> {
  const observer = new QueryObserver<T, DefaultError, T>(queryClient, {
    refetchOnWindowFocus: true,
    ...options,
  });
  let snapshot: ReadSnapshot<T> = {
    status: 'loading',
    data: undefined,
    error: undefined,
    isRevalidating: false,
  };

  return {
    subscribe: (listener) => observer.subscribe(listener),
    getSnapshot() {
      const { data, error, isFetching, isStale } = observer.getCurrentResult();
      // An old answer is read again as soon as somebody subscribes.
      const isRevalidating = isFetching || (isStale && !observer.hasListeners());
      const isSame =
        data === snapshot.data &&
        (error ?? undefined) === snapshot.error &&
        isRevalidating === snapshot.isRevalidating;
      if (!isSame)
        snapshot = {
          status: data !== undefined ? 'success' : error ? 'error' : 'loading',
          data,
          error: error ?? undefined,
          isRevalidating,
        };
      return snapshot;
    },
    async refresh({ restart = false } = {}) {
      const { queryKey } = options;
      if (restart && queryClient.getQueryData(queryKey) === undefined)
        await queryClient.cancelQueries({ queryKey, exact: true }, { silent: true });
      await observer.refetch();
    },
    dispose: () => observer.destroy(),
  };
}
