import { errorMessage } from '../../foundation/errors/errorText.ts';
import { unreachable } from '../../foundation/errors/unreachable.ts';
import {
  CONSENT_MISSING,
  MESSAGES_REFUSAL,
  PERMISSION_REFUSAL,
} from '../../foundation/local-tools/decideUse.ts';
import type { ExecutorRequest } from './executorRequest.ts';
import type { ExecutorResponse } from './executorResponse.ts';
import { CANCELLED } from './inFlight.ts';
import { SENDING_OFF } from './messagesOps.ts';

/** A draft card words its failures itself, so it gets codes. */
const DRAFT_CARD_ERRORS = new Map([
  [CANCELLED, 'messages_send_cancelled'],
  [CONSENT_MISSING, 'messages_send_not_approved'],
  [PERMISSION_REFUSAL, 'messages_send_not_allowed'],
  [MESSAGES_REFUSAL, 'messages_disabled'],
  [SENDING_OFF, 'messages_send_disabled'],
]);

/** The last answer to a request that failed, was refused or was abandoned. */
export function errorReplyFor(request: ExecutorRequest, thrown: unknown): ExecutorResponse | undefined {
  return request.kind === 'cancel' || request.kind === 'retire-approval'
    ? undefined
    : failureOf(request, thrown);
}

const DAMAGED = 'The request is damaged, and was refused.';

/** For a frame of which only `kind` and `requestId` can be read. */
export function damagedFrameReply(kind: unknown, requestId: string): ExecutorResponse {
  if (kind === 'exec') return { kind: 'control', requestId, message: { throw: { error: DAMAGED } } };
  return { kind: kind === 'messages-op' ? 'messages-error' : 'file-error', requestId, error: DAMAGED };
}

export function failureOf(
  request: Exclude<ExecutorRequest, { kind: 'cancel' | 'retire-approval' }>,
  thrown: unknown,
): ExecutorResponse {
  const { requestId } = request;
  const error = errorMessage(thrown);
  switch (request.kind) {
    case 'exec':
      return { kind: 'control', requestId, message: { throw: { error } } };
    case 'upload':
    case 'download':
    case 'discover-ai-tool':
      return { kind: 'file-error', requestId, error };
    case 'messages-op':
      return {
        kind: 'messages-error',
        requestId,
        error: (request.draftCard && DRAFT_CARD_ERRORS.get(error)) || error,
      };
    case 'local-tool':
      return { kind: 'local-tool-result', requestId, outcome: { status: 'failed', error } };
    default:
      return unreachable(request);
  }
}
