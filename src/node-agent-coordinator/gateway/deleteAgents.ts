import { type ResolveConnection, resolvePinned } from './connection.ts';
import { TambGatewayUnreachableError } from './failures.ts';
import type { GatewayRequest, GatewayRequests } from './request.ts';

/**
 * Deletes Bots, and asks the same gateway once more if its answer was lost: the first request may have arrived, and
 * Bots that are gone already count as deleted.
 */
export function createAgentDeleter(deps: {
  resolve: ResolveConnection;
  requests: GatewayRequests;
  noteRetry(method: string): void;
}): (request: GatewayRequest & { path: string }) => Promise<unknown> {
  const { resolve, requests, noteRetry } = deps;
  return async (request) => {
    try {
      return await requests.send(request);
    } catch (failure) {
      const isLost =
        failure instanceof TambGatewayUnreachableError &&
        failure.kind === 'network' &&
        failure.attemptedBaseUrl !== undefined;
      if (!isLost || request.signal?.aborted) throw failure;
      const again = { baseUrl: failure.attemptedBaseUrl, signal: request.signal };
      const connection = await resolvePinned(resolve, request.path, again).catch(() => {
        throw failure;
      });
      noteRetry(request.method);
      return requests.post(connection, request);
    }
  };
}
