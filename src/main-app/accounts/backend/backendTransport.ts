import type { Agent } from 'node:http';
import { Code, ConnectError, type Interceptor, type Transport } from '@connectrpc/connect';
import { createConnectTransport } from '@connectrpc/connect-web';
import { TambDomainError } from '../../../foundation/errors/domainError.ts';
import { invariant, TambInvariantViolation } from '../../../foundation/errors/invariant.ts';
import { lazy } from '../../../foundation/lazy.ts';

export interface BackendTransportOptions {
  baseUrl: string;
  fetch: typeof globalThis.fetch;
  interceptors: Interceptor[];
  /** "2" for calls that stream both ways, which `fetch` can't; they pass no proxy. */
  httpVersion?: '1.1' | '2';
  httpAgent?: Agent;
  /** False for JSON. */
  useBinaryFormat?: boolean;
}

/** For callers that set no limit, so that no backend can hold them for ever. Streams may last. */
const LONGEST_CALL_MS = 60_000;

export function createBackendTransport(options: BackendTransportOptions): Transport {
  const { baseUrl, interceptors, httpVersion = '1.1', httpAgent, useBinaryFormat = true } = options;
  invariant(
    !httpAgent || httpVersion === '1.1',
    'a Tamb backend http agent applies only to HTTP/1.1 transports',
  );
  const shared = { baseUrl, interceptors, useBinaryFormat };
  const transport =
    httpAgent || httpVersion === '2'
      ? nodeTransport({ ...shared, httpVersion, httpAgent })
      : createConnectTransport({ ...shared, fetch: tellingNetworkFailures(options.fetch) });
  return {
    unary: (method, signal, timeoutMs = LONGEST_CALL_MS, ...call) =>
      transport.unary(method, signal, timeoutMs, ...call).catch(rethrowOwn),
    stream: (...call) => transport.stream(...call).catch(rethrowOwn),
  };
}

function nodeTransport({
  httpVersion,
  httpAgent,
  ...shared
}: Pick<BackendTransportOptions, 'baseUrl' | 'interceptors' | 'useBinaryFormat'> & {
  httpVersion: '1.1' | '2';
  httpAgent: Agent | undefined;
}): Transport {
  const load = lazy(async () => {
    const connect = await import('@connectrpc/connect-node');
    return httpVersion === '2'
      ? connect.createConnectTransport({ ...shared, httpVersion })
      : connect.createConnectTransport({ ...shared, httpVersion, nodeOptions: { agent: httpAgent } });
  });
  return {
    unary: async (...call) => (await load()).unary(...call),
    stream: async (...call) => (await load()).stream(...call),
  };
}

/** `fetch` fails in the same way for a server out of reach and for a fault in the app. */
const tellingNetworkFailures =
  (fetch: typeof globalThis.fetch): typeof globalThis.fetch =>
  async (input, init) => {
    try {
      return await fetch(input, init);
    } catch (error) {
      if (init?.signal?.aborted || !(error instanceof TypeError)) throw error;
      throw new ConnectError('The backend can’t be reached', Code.Unavailable, undefined, undefined, error);
    }
  };

/** A refusal by the sign-in or a fence isn't an answer of the backend, and reaches the caller as it is. */
function rethrowOwn(error: unknown): never {
  const cause = error instanceof ConnectError ? error.cause : undefined;
  throw cause instanceof TambDomainError || cause instanceof TambInvariantViolation ? cause : error;
}
