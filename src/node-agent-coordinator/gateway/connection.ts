import type { BoxGatewayDescriptor, VncProxy } from '../../contracts/host/gatewayDescriptor.ts';
import type { HostControl } from '../hostControl.ts';
import { HostRefusedError } from '../hostRefusedError.ts';
import { SendRetryAbortedError, TambGatewayCommandError, TambGatewayUnreachableError } from './failures.ts';
import type { GatewayPause } from './pause.ts';

/** The way to the gateway, good for one use: pausing, waking and account checks all happen while it is resolved. */
export interface GatewayConnection {
  baseUrl: string;
  headers: Record<string, string>;
  /** The time from which the connection has to be resolved again before use. */
  authorizationRefreshAtMs?: number;
  vncProxy?: VncProxy;
  /** The account whose box this is. */
  accountScope: string;
  /** Known from before the app's start, so it may lead to a box that has been rebuilt since. */
  isStored?: true;
}

/** `path` says what for: a method, or one of the further names in `GATEWAY_PATH_DEMAND`. */
export type ResolveConnection = (
  path: string,
  signal?: AbortSignal,
  options?: { isStoredRefused: boolean },
) => Promise<GatewayConnection>;

export function createConnectionResolver(deps: {
  host: Pick<HostControl, 'resolveGatewayConnection'>;
  pause: GatewayPause;
  /** Called after each answer of the host. */
  noteWay(isKnown: boolean): void;
}): ResolveConnection {
  const { host, pause } = deps;
  return async (path, signal, options) => {
    pause.throwIfPaused();
    const request = { path, ...options };
    const descriptor = await host.resolveGatewayConnection(request, signal).catch((error: unknown) => {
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

interface WayWanted {
  path: string;
  /** Set for a retry that only the first attempt's gateway may get. */
  baseUrl?: string | undefined;
  signal?: AbortSignal | undefined;
}

/**
 * Resolves the way and sends a request by it. A rebuilt box refuses every request that comes by a stored way, and does
 * nothing with it, so the request is sent once more by a fresh one. If that is refused, the refusal counts.
 */
export async function sendByGateway<Answer>(
  resolve: ResolveConnection,
  { path, baseUrl, signal }: WayWanted,
  send: (connection: GatewayConnection) => Promise<Answer>,
): Promise<Answer> {
  const find = async (isStoredRefused: boolean) => {
    const connection = await resolve(path, signal, { isStoredRefused });
    if (baseUrl !== undefined && baseUrl !== connection.baseUrl) throw new SendRetryAbortedError();
    return connection;
  };
  const connection = await find(false);
  try {
    return await send(connection);
  } catch (error) {
    if (!connection.isStored || !isUnauthorized(error)) throw error;
  }
  return send(await find(true));
}

const isUnauthorized = (error: unknown) =>
  (error instanceof TambGatewayCommandError || error instanceof TambGatewayUnreachableError) &&
  error.httpStatus === 401;

function connectionOf(descriptor: BoxGatewayDescriptor): GatewayConnection {
  const { baseUrl, authorizationRefreshAtMs, vncProxy, isStored } = descriptor;
  const bearer = descriptor.bearer ?? descriptor.token;
  return {
    baseUrl,
    headers: { ...descriptor.headers, ...(bearer && { authorization: `Bearer ${bearer}` }) },
    accountScope: descriptor.routeAccountScope ?? '',
    ...(authorizationRefreshAtMs !== undefined && { authorizationRefreshAtMs }),
    ...(vncProxy && { vncProxy }),
    ...(isStored && { isStored }),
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
