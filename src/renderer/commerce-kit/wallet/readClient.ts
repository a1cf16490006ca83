import { QueryClient } from '@tanstack/query-core';

/** Whoever reads says when to try again, and a lost network shows as a failure instead of a wait without end. */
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
