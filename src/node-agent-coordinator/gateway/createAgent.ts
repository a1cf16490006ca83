import { randomUUID } from 'node:crypto';
import { isUnknownRecord } from '../../foundation/validate/records.ts';
import { type ResolveConnection, sendByGateway } from './connection.ts';
import {
  isAsleepFailure,
  SendRetryAbortedError,
  TambGatewayCommandError,
  TambGatewayUnreachableError,
} from './failures.ts';
import type { GatewayRequests } from './request.ts';
import { CREATE_AGENT_ATTEMPTS, type GatewayTiming } from './timing.ts';

export interface AgentCreation {
  args: Record<string, unknown>;
  path: string;
  isPersonCall: boolean;
  signal?: AbortSignal | undefined;
}

/** They say that the user may not reach the box; a second try says it again. */
const FINAL_KINDS: readonly string[] = ['no_storage', 'access_denied', 'box_blocked'];
const UNSENT_KINDS: readonly string[] = ['refused', 'dns', 'pod_hibernated'];

/** Creates a Bot, once, however often it has to ask: every attempt carries the same nonce. */
export function createAgentCreator(deps: {
  resolve: ResolveConnection;
  requests: GatewayRequests;
  timing: GatewayTiming;
  noteRetry(method: string): void;
}): (creation: AgentCreation) => Promise<unknown> {
  const { resolve, requests, timing } = deps;
  /** Gateways whose answers named the nonce, so they recognise a repeated creation. */
  const dedupeProvenBaseUrls = new Set<string>();

  const mayRetry = (failure: unknown, attempt: number, { isPersonCall, signal }: AgentCreation) => {
    if (attempt >= CREATE_AGENT_ATTEMPTS || signal?.aborted || failure instanceof TambGatewayCommandError)
      return false;
    if (isPersonCall && isAsleepFailure(failure)) return false;
    return !(failure instanceof TambGatewayUnreachableError && FINAL_KINDS.includes(failure.kind));
  };

  return async (creation) => {
    const { path, signal } = creation;
    const clientNonce = creation.args.clientNonce || randomUUID();
    const args = { ...creation.args, clientNonce, supportsTemporalHarness: true };
    let requiredBaseUrl: string | undefined;
    let previous: { failure: unknown } | undefined;
    for (let attempt = 1; ; attempt++) {
      try {
        const way = { path, baseUrl: requiredBaseUrl, signal };
        return await sendByGateway(resolve, way, async (connection) => {
          const reply = await requests.post(connection, { method: 'createAgent', args, signal });
          if (isUnknownRecord(reply) && reply.clientNonce === clientNonce)
            dedupeProvenBaseUrls.add(connection.baseUrl);
          return reply;
        });
      } catch (failure) {
        if (failure instanceof SendRetryAbortedError && previous) throw previous.failure;
        if (!mayRetry(failure, attempt, creation)) throw failure;
        previous = { failure };
        const unreachable = failure instanceof TambGatewayUnreachableError ? failure : undefined;
        if (!(unreachable?.isPreDispatch || UNSENT_KINDS.includes(unreachable?.kind ?? ''))) {
          const attemptedBaseUrl = unreachable?.attemptedBaseUrl;
          if (attemptedBaseUrl === undefined || !dedupeProvenBaseUrls.has(attemptedBaseUrl)) throw failure;
          requiredBaseUrl = attemptedBaseUrl;
        }
      }
      await timing.createAgentRetry.schedule(attempt, signal).elapsed;
      deps.noteRetry('createAgent');
    }
  };
}
