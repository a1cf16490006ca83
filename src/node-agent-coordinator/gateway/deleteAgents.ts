import { type ResolveConnection, sendByGateway } from './connection.ts';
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
      let isRepeated = false;
      const again = { ...request, baseUrl: failure.attemptedBaseUrl };
      return sendByGateway(resolve, again, (connection) => {
        isRepeated = true;
        noteRetry(request.method);
        return requests.post(connection, request);
      }).catch((second: unknown) => {
        throw isRepeated ? second : failure;
      });
    }
  };
}
