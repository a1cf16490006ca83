import { QueryClient } from '@tanstack/query-core';

/** Callers decide when to try again, and a lost network shows as a failure instead of an endless wait. */
export function createReadClient({ staleMs }: { staleMs: number }): QueryClient {
  return new QueryClient({
    defaultOptions: {
      queries: { retry: false, networkMode: 'always', staleTime: staleMs, gcTime: Infinity },
    },
  });
}

export function closeReadClient(client: QueryClient): void {
  client.unmount();
  client.clear();
}
