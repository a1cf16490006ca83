import { attemptSync } from '../../foundation/attemptSync.ts';
import { createKeyedTaskQueue } from '../../foundation/tasks/taskQueue.ts';
import { isUnknownRecord } from '../../foundation/validate/records.ts';
import { describeMessagesOpForApproval } from './approvalDescriptions.ts';
import { failureOf } from './errorReplies.ts';
import type { ExecutorRequest } from './executorRequest.ts';
import type { ExecutorResponse, MessagesTimings } from './executorResponse.ts';
import { createFinishedSends } from './finishedSends.ts';
import { CANCELLED, type InFlight } from './inFlight.ts';
import {
  MessageNotSentError,
  type MessagesAccess,
  type MessagesOp,
  type MessagesSendOp,
  parseMessagesOp,
  READING_OFF,
  SENDING_OFF,
} from './messagesOps.ts';
import type { LocalUse } from './permissionGate.ts';

type MessagesRequest = Extract<ExecutorRequest, { kind: 'messages-op' }>;

export interface MessagesRequestDeps {
  /** Absent where there is no Messages app. */
  messages: MessagesAccess | undefined;
  maxFileBytes: number;
  messagesCapabilities(): { read: boolean; send: boolean };
}

const UNAVAILABLE = "Messages isn't available on this computer.";

const localUseOf = (
  { requestId, approvalId, draftCard, authorization }: MessagesRequest,
  op: MessagesOp,
): LocalUse => ({
  requestId,
  approvalId,
  authorization: draftCard ? authorization : 'none',
  describes: describeMessagesOpForApproval(op),
});

export function createMessagesRequests({
  messages,
  maxFileBytes,
  messagesCapabilities,
}: MessagesRequestDeps) {
  const { rememberSend, findReplay } = createFinishedSends();
  const sendsByAccount = createKeyedTaskQueue();

  function whyUnavailable({ kind }: MessagesOp): string | undefined {
    if (!messages?.available) return UNAVAILABLE;
    const { read, send } = messagesCapabilities();
    if (kind === 'send') return send ? undefined : SENDING_OFF;
    // Permission to send includes finding the recipient.
    const servesSending = kind === 'check-permissions' || kind === 'find-contacts';
    return read || (send && servesSending) ? undefined : READING_OFF;
  }

  async function run({ requestId, draftCard }: MessagesRequest, op: MessagesOp, startedAt: number) {
    const timings: MessagesTimings = {};
    const answer = await messages?.run(op, maxFileBytes, timings, { draftCard });
    // Without `enabled`, the system's permissions would read as if everything that they allow were possible.
    const result =
      op.kind === 'check-permissions' && isUnknownRecord(answer)
        ? { ...answer, enabled: messagesCapabilities() }
        : answer;
    const daemonMs = Math.round(performance.now() - startedAt);
    return { kind: 'messages-result', requestId, result, ...timings, daemonMs } as const;
  }

  async function read(
    request: MessagesRequest,
    op: MessagesOp,
    { gate, signal }: InFlight,
    startedAt: number,
  ) {
    const refusal = whyUnavailable(op) ?? gate.isLocalUseBlocked(localUseOf(request, op));
    if (refusal !== undefined) return failureOf(request, refusal);
    const response = await run(request, op, startedAt).catch((error: unknown) => failureOf(request, error));
    // The request may have waited a minute behind other reads, so it is checked again.
    const withdrawn = signal.aborted
      ? CANCELLED
      : (whyUnavailable(op) ?? gate.isDeviceToolBlocked(request.approvalId));
    return withdrawn === undefined ? response : failureOf(request, withdrawn);
  }

  async function send(request: MessagesRequest, op: MessagesSendOp, inFlight: InFlight, startedAt: number) {
    const { origin, gate, signal, respond } = inFlight;
    const { requestId, sendKey, approvalId } = request;
    const sent = { origin, requestId, sendKey, opJson: JSON.stringify(op) };
    const replay = findReplay(sent);
    if (replay) return replay;
    const remembered = (response: ExecutorResponse, isSettled = false) => {
      rememberSend(sent, response, { isSettled });
      if (isSettled && approvalId) attemptSync(() => gate.retire(approvalId));
      return response;
    };

    // Under a standing grant, the send key identifies the send, whichever request brings it.
    const use = { ...localUseOf(request, op), requestId: sendKey || requestId };
    if (!approvalId) await respond({ kind: 'messages-accepted', requestId });
    const unavailable = whyUnavailable(op);
    if (!approvalId) {
      const verdict = unavailable ? ({ kind: 'refused', reason: unavailable } as const) : gate.decide(use);
      if (verdict.kind !== 'allow')
        return remembered({ kind: 'messages-consent-result', requestId, verdict });
    }
    if (signal.aborted) return remembered(failureOf(request, CANCELLED));
    const blocked = unavailable ?? gate.claimStart(use);
    if (blocked !== undefined) return failureOf(request, blocked);

    try {
      return remembered(await run(request, op, startedAt), true);
    } catch (error) {
      const mayBeSent = !(error instanceof MessageNotSentError);
      if (!mayBeSent) gate.releaseStart(use);
      return remembered(failureOf(request, error), mayBeSent);
    }
  }

  return async function handleMessagesOp(request: MessagesRequest, inFlight: InFlight): Promise<void> {
    const startedAt = performance.now();
    const parsed = attemptSync(() => parseMessagesOp(request.op));
    if (!parsed.ok) return inFlight.respond(failureOf(request, parsed.error));
    const op = parsed.value;
    // Sends run one at a time, so that each sees how an earlier one with its key, its approval or its id has ended.
    const response = await (op.kind === 'send'
      ? sendsByAccount.run(inFlight.origin.accountScope, () => send(request, op, inFlight, startedAt))
      : read(request, op, inFlight, startedAt));
    return inFlight.respond(response);
  };
}
