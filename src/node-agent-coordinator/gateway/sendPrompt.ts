import { elapsedMs } from '../../foundation/clock.ts';
import { isUnknownRecord } from '../../foundation/validate/records.ts';
import type { CoordinatorReport } from '../../contracts/coordinator/control.ts';
import { type ResolveConnection, sendByGateway } from './connection.ts';
import {
  classifyGatewayFailure,
  isAsleepFailure,
  SendRetryAbortedError,
  TambGatewayCommandError,
} from './failures.ts';
import type { GatewayRequests } from './request.ts';
import type { GatewayTiming } from './timing.ts';

export interface PromptSend {
  args: Record<string, unknown>;
  path: string;
  /** If so, waking a sleeping box is left to the caller. */
  isPersonCall: boolean;
}

interface Attempt {
  baseUrl?: string;
  postStarted: boolean;
}

/** Only a POST that found no gateway, or a sleeping one, is known not to have arrived. */
const mayHaveArrived = ({ postStarted }: Attempt, failure: unknown) =>
  postStarted && !['refused', 'dns', 'pod_hibernated'].includes(classifyGatewayFailure(failure).outcome);

/**
 * Sends a prompt and, after a failure, once more: only while nothing can have arrived, or to a gateway that has shown
 * that it knows a prompt by its nonce. Whatever else goes wrong is left to the pages, who ask what became of it.
 */
export function createPromptSender(deps: {
  resolve: ResolveConnection;
  requests: GatewayRequests;
  timing: GatewayTiming;
  report(report: CoordinatorReport): void;
  isClosed(): boolean;
  /** Sends without a second attempt, and without reports. */
  sendsPlainly(): boolean;
  noteRetry(method: string): void;
}): (send: PromptSend) => Promise<unknown> {
  const { resolve, requests, report } = deps;
  const { clock } = deps.timing;
  const dedupeProvenBaseUrls = new Set<string>();

  const sendOnce = (
    { args, path }: PromptSend,
    number: number,
    attempt: Attempt,
    requiredBaseUrl?: string,
  ) => {
    let accountSlot = '';
    const beginStage = (stage: 'gateway-connect' | 'gateway-post') => {
      const startEpochMs = clock.now();
      const startedAt = clock.monotonicNow();
      return (isError: boolean) =>
        report({
          kind: 'send-stage',
          accountSlot,
          clientNonce: String(args.clientNonce),
          stage,
          attempt: number,
          traceparent: typeof args.traceparent === 'string' ? args.traceparent : null,
          startEpochMs,
          durationMs: elapsedMs(startedAt, clock.monotonicNow()),
          isError,
        });
    };
    let endConnect: ReturnType<typeof beginStage>;
    const find: ResolveConnection = (...wanted) => {
      // Anything sent by the stored way has been refused by now.
      attempt.postStarted = false;
      endConnect = beginStage('gateway-connect');
      return resolve(...wanted);
    };
    return sendByGateway(find, { path, baseUrl: requiredBaseUrl }, async (connection) => {
      attempt.baseUrl = connection.baseUrl;
      accountSlot = connection.accountScope;
      endConnect(false);

      attempt.postStarted = true;
      const endPost = beginStage('gateway-post');
      try {
        const reply = await requests.post(connection, { method: 'sendPrompt', args });
        if (isUnknownRecord(reply) && reply.accepted === true) dedupeProvenBaseUrls.add(connection.baseUrl);
        endPost(false);
        return reply;
      } catch (error) {
        endPost(true);
        throw error;
      }
    });
  };

  const mayRetry = (send: PromptSend, failure: unknown, { baseUrl, postStarted }: Attempt) => {
    if (deps.isClosed() || !send.args.clientNonce || failure instanceof TambGatewayCommandError) return false;
    if (send.isPersonCall && isAsleepFailure(failure)) return false;
    return !postStarted || (baseUrl !== undefined && dedupeProvenBaseUrls.has(baseUrl));
  };

  return async (send) => {
    if (deps.sendsPlainly()) return requests.send({ method: 'sendPrompt', args: send.args, path: send.path });
    const first: Attempt = { postStarted: false };
    try {
      return await sendOnce(send, 0, first);
    } catch (failure) {
      if (!mayRetry(send, failure, first)) throw failure;
      deps.noteRetry('sendPrompt');
      const requiredBaseUrl = first.postStarted ? first.baseUrl : undefined;
      return sendOnce(send, 1, { postStarted: false }, requiredBaseUrl).catch((second: unknown) => {
        // A refusal of the second attempt says nothing about the first, and the page would take it for "not taken".
        throw mayHaveArrived(first, failure) && !(second instanceof SendRetryAbortedError) ? failure : second;
      });
    }
  };
}
