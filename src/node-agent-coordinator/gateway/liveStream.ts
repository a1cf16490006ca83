import { randomUUID } from 'node:crypto';
import type { Clock } from '../../foundation/clock.ts';
import { DeadlineExceededError } from '../../foundation/timing/deadline.ts';
import { isUnknownRecord } from '../../foundation/validate/records.ts';
import { gatewayPaths } from '../../contracts/coordinator/gatewayWire.ts';
import { fetchFrom, type GatewayConnection, type ResolveConnection } from './connection.ts';
import { TambGatewayUnreachableError } from './failures.ts';
import type { GatewayTiming } from './timing.ts';

/** One open event stream of the gateway. */
export interface LiveStream {
  readonly connection: GatewayConnection;
  probeEchoes: number;
  readonly onEcho: Set<(id: unknown) => void>;
  /** Fires when the stream ends. */
  readonly ended: AbortSignal;
  readonly dropped: { malformedFrame: number; subscriberFailed: number };
  takeEcho(payload: unknown): void;
}

export function openLiveStream(connection: GatewayConnection, ended: AbortSignal): LiveStream {
  const onEcho: LiveStream['onEcho'] = new Set();
  return {
    connection,
    probeEchoes: 0,
    onEcho,
    ended,
    dropped: { malformedFrame: 0, subscriberFailed: 0 },
    takeEcho(payload) {
      const id = isUnknownRecord(payload) ? payload.id : undefined;
      for (const listener of [...onEcho]) listener(id);
    },
  };
}

/** From its refresh time on, a connection is only good for finding the next one. */
export async function refreshConnectionIfDue(
  connection: GatewayConnection,
  { resolve, clock, signal }: { resolve: ResolveConnection; clock: Clock; signal: AbortSignal },
): Promise<GatewayConnection> {
  const isDue = (connection.authorizationRefreshAtMs ?? Number.POSITIVE_INFINITY) <= clock.now();
  return isDue ? resolve('gateway', signal) : connection;
}

/** Whether a question put to the gateway comes back on the stream: an open socket alone proves nothing. */
export async function liveStreamAnswers(
  stream: LiveStream,
  deps: { resolve: ResolveConnection; timing: GatewayTiming },
): Promise<boolean> {
  const id = randomUUID();
  const echoesBefore = stream.probeEchoes;
  const echoed = Promise.withResolvers<void>();
  const listener = (seen: unknown) => {
    if (seen !== id) return;
    stream.probeEchoes++;
    echoed.resolve();
  };
  stream.onEcho.add(listener);
  try {
    return await deps.timing.networkReturnProbeDeadline.run(async (signal) => {
      const connection = await refreshConnectionIfDue(stream.connection, {
        ...deps,
        clock: deps.timing.clock,
        signal,
      });
      if (connection.baseUrl !== stream.connection.baseUrl) return false;
      const ask = async () => {
        const reply = await fetchFrom(connection, gatewayPaths.echo, { body: { id }, signal });
        await reply.body?.cancel();
        return reply.ok;
      };
      const isTaken = await ask().catch((error: unknown) => {
        // The first question may have used a connection that died with the old network.
        if (signal.aborted || !isNetworkError(error)) throw error;
        return ask();
      });
      if (!isTaken) return false;
      await echoed.promise;
      return true;
    }, stream.ended);
  } catch (error) {
    if (stream.ended.aborted) return false;
    if (error instanceof DeadlineExceededError || isNetworkError(error))
      return stream.probeEchoes > echoesBefore;
    throw error;
  } finally {
    stream.onEcho.delete(listener);
  }
}

const isNetworkError = (error: unknown) =>
  error instanceof TypeError || error instanceof TambGatewayUnreachableError;
