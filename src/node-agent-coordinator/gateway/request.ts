import { repeatCutOffRead } from '../../foundation/network/cutOff.ts';
import { createDeadlinePolicy } from '../../foundation/timing/deadline.ts';
import { gatewayPaths } from '../../contracts/coordinator/gatewayWire.ts';
import { declarationOf } from '../../contracts/coordinator/methodTable.ts';
import { type CallWatchDeps, createCallWatch } from './callReport.ts';
import { fetchFrom, type GatewayConnection, type ResolveConnection, sendByGateway } from './connection.ts';
import {
  classifyGatewayFailure,
  GatewayMalformedReplyError,
  TambGatewayCommandError,
  TambGatewayUnreachableError,
} from './failures.ts';
import { refusalOf } from './refusal.ts';
import { replyMismatch } from './replyCheck.ts';
import type { GatewayTiming } from './timing.ts';
import { parseGatewayJson } from './vncAddress.ts';

export interface GatewayRequest {
  method: string;
  args: unknown;
  /** What the connection is resolved for; the method itself when left out. */
  path?: string;
  signal?: AbortSignal;
}

export interface GatewayRequests {
  /** Resolves the way, posts the command and checks the answer. Fails with one of the classes of `failures.ts`. */
  send(request: GatewayRequest): Promise<unknown>;
  /** Posts the command and checks the answer, over a connection that is already resolved. */
  post(connection: GatewayConnection, request: GatewayRequest): Promise<unknown>;
}

/** By their names, these commands change nothing, or nothing more when repeated. */
const READ = /^(?:count|get|list|read|search)[A-Z]|^openAgent/;

export function createGatewayRequests(
  deps: Omit<CallWatchDeps, 'clock'> & {
    resolve: ResolveConnection;
    timing: GatewayTiming;
    /** Ends everything that is still on its way. */
    lifetime: AbortSignal;
  },
): GatewayRequests {
  const { resolve, timing, lifetime } = deps;
  const { clock } = timing;
  const watchCall = createCallWatch({ ...deps, clock });

  const exchange = async (
    connection: GatewayConnection,
    { method, args }: GatewayRequest,
    signal?: AbortSignal,
  ) => {
    const send = () =>
      fetchFrom(connection, `${gatewayPaths.commands}/${method}`, {
        body: args ?? {},
        signal: signal ? AbortSignal.any([signal, lifetime]) : lifetime,
      });
    const isRepeatable = READ.test(method) || declarationOf(method)?.isSameTwice;
    const reply = await (isRepeatable ? repeatCutOffRead(send) : send());
    if (!reply.ok) throw await refusalOf(method, reply, { baseUrl: connection.baseUrl, nowMs: clock.now() });
    return parseReply(method, await reply.text(), connection);
  };

  const post: GatewayRequests['post'] = async (connection, request) => {
    const { method, signal } = request;
    const call = watchCall(method, connection.baseUrl);
    const timeoutMs = declarationOf(method)?.timeoutMs;
    try {
      const reply = await (timeoutMs === undefined
        ? exchange(connection, request, signal)
        : createDeadlinePolicy({ name: 'gateway-answer', timeoutMs, clock }).run(
            (inner) => exchange(connection, request, inner),
            signal,
          ));
      call.succeeded();
      return reply;
    } catch (error) {
      signal?.throwIfAborted();
      const failure = asGatewayFailure(error, method, connection.baseUrl);
      call.failed(failure);
      throw failure;
    }
  };
  return {
    post,
    send: (request) =>
      sendByGateway(resolve, { path: request.method, ...request }, (connection) => post(connection, request)),
  };
}

function parseReply(method: string, text: string, { vncProxy }: GatewayConnection): unknown {
  let reply: unknown;
  try {
    reply = text === '' ? null : parseGatewayJson(text, vncProxy);
  } catch {
    throw new GatewayMalformedReplyError(method, 'not JSON');
  }
  const mismatch = replyMismatch(method, reply);
  if (mismatch) throw new GatewayMalformedReplyError(method, mismatch);
  return reply;
}

const failureClasses = [TambGatewayUnreachableError, TambGatewayCommandError, GatewayMalformedReplyError];

function asGatewayFailure(error: unknown, method: string, baseUrl: string): unknown {
  if (failureClasses.some((known) => error instanceof known)) return error;
  const { outcome, causeSummary } = classifyGatewayFailure(error);
  return new TambGatewayUnreachableError(outcome, `gateway ${method} unreachable: ${causeSummary}`, {
    causeSummary,
    attemptedBaseUrl: baseUrl,
    isPreDispatch: outcome === 'refused' || outcome === 'dns',
    cause: error,
  });
}
