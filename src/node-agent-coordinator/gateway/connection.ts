import type { BoxGatewayDescriptor, VncProxy } from '../../contracts/host/gatewayDescriptor.ts';
import type { HostControl } from '../hostControl.ts';
import { HostRefusedError } from '../hostRefusedError.ts';
import { SendRetryAbortedError, TambGatewayUnreachableError } from './failures.ts';
import type { GatewayPause } from './pause.ts';

/** The way to the gateway, good for one use: pausing, waking and account checks all happen while it is resolved. */
export interface GatewayConnection {
  baseUrl: string;
  headers: Record<string, string>;
  /** Time from which on the connection has to be resolved again before use. */
  authorizationRefreshAtMs?: number;
  vncProxy?: VncProxy;
  /** The account whose box this is. */
  accountScope: string;
}

/** `path` says what for: a method, or one of the further names in `GATEWAY_PATH_DEMAND`. */
export type ResolveConnection = (path: string, signal?: AbortSignal) => Promise<GatewayConnection>;

export function createConnectionResolver(deps: {
  host: Pick<HostControl, 'resolveGatewayConnection'>;
  pause: GatewayPause;
  /** Called after each answer of the host. */
  noteWay(isKnown: boolean): void;
}): ResolveConnection {
  const { host, pause } = deps;
  return async (path, signal) => {
    pause.throwIfPaused();
    const descriptor = await host.resolveGatewayConnection({ path }, signal).catch((error: unknown) => {
      if (!(error instanceof HostRefusedError)) throw error;
      deps.noteWay(false);
      throw unresolved(error);
    });
    deps.noteWay(!descriptor.isUnconfirmed);
    // The pause may have begun while the host was looking.
    pause.throwIfPaused();
    return connectionOf(descriptor);
  };
}

/** With a body it is a POST. The headers hold tokens, so no redirect is followed. */
export const fetchFrom = (
  { baseUrl, headers }: Pick<GatewayConnection, 'baseUrl'> & { headers?: Record<string, string> },
  path: string,
  { body, signal }: { body?: unknown; signal: AbortSignal },
): Promise<Response> =>
  fetch(`${baseUrl}${path}`, {
    redirect: 'error',
    signal,
    ...(body === undefined
      ? { headers }
      : {
          method: 'POST',
          headers: { ...headers, 'content-type': 'application/json' },
          body: JSON.stringify(body),
        }),
  });

/** For a repeat that only the gateway of the first attempt may get. */
export async function resolvePinned(
  resolve: ResolveConnection,
  path: string,
  { baseUrl, signal }: { baseUrl?: string | undefined; signal?: AbortSignal | undefined },
): Promise<GatewayConnection> {
  const connection = await resolve(path, signal);
  if (baseUrl !== undefined && baseUrl !== connection.baseUrl) throw new SendRetryAbortedError();
  return connection;
}

function connectionOf(descriptor: BoxGatewayDescriptor): GatewayConnection {
  const { baseUrl, authorizationRefreshAtMs, vncProxy } = descriptor;
  const bearer = descriptor.bearer ?? descriptor.token;
  return {
    baseUrl,
    headers: { ...descriptor.headers, ...(bearer && { authorization: `Bearer ${bearer}` }) },
    accountScope: descriptor.routeAccountScope ?? '',
    ...(authorizationRefreshAtMs !== undefined && { authorizationRefreshAtMs }),
    ...(vncProxy && { vncProxy }),
  };
}

function unresolved(error: HostRefusedError): TambGatewayUnreachableError {
  const { transportKind = 'network', message, httpStatus, failureMetadata, failureCode } = error.failure;
  return new TambGatewayUnreachableError(transportKind, message, {
    httpStatus,
    failureMetadata,
    failureCode,
    isPreDispatch: true,
    cause: error,
  });
}
