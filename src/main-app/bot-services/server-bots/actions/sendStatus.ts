import type { PromptAcceptance } from '../../../../contracts/coordinator/methods/sending.ts';
import type { MethodArgs, MethodReply } from '../../../../contracts/coordinator/methodTable.ts';
import type { Clock } from '../../../../foundation/clock.ts';
import { OrvoBotSendStatus } from '../../../../proto/duzaziru/v1/chat_turns_pb.js';
import type { BackendAccess } from '../../../accounts/backend/backendAccess.ts';
import { ageMs, chatTurnsClient } from './chatTurns.ts';

const STATUS_TIMEOUT_MS = 10_000;

const STATUSES: ReadonlyMap<OrvoBotSendStatus, PromptAcceptance['status']> = new Map([
  [OrvoBotSendStatus.ACCEPTED, 'accepted'],
  [OrvoBotSendStatus.REJECTED, 'rejected'],
  [OrvoBotSendStatus.PENDING, 'pending'],
]);

/** Asks the backend what has become of a prompt. */
export async function readSendStatus(
  { agentId, clientNonce, sessionId, taskId, firstSentAtMs }: MethodArgs<'promptAcceptanceStatus'>,
  { access, clock }: { access: BackendAccess; clock: Clock },
): Promise<MethodReply<'promptAcceptanceStatus'>> {
  const { service, callOptions } = chatTurnsClient(access, STATUS_TIMEOUT_MS);
  const answer = await service().getOrvoBotSendStatus(
    {
      agentId,
      messageId: clientNonce,
      sessionId: sessionId ?? '',
      taskId,
      firstSentAgeMs: ageMs(clock.now(), firstSentAtMs),
    },
    callOptions,
  );
  if (answer.status === OrvoBotSendStatus.NOT_FOUND) return { outcome: 'not-found' };
  const status = STATUSES.get(answer.status);
  // What isn't understood must not pass for "never arrived", or the prompt would go out again.
  if (!status) return { outcome: 'unknown-durability' };
  return {
    outcome: 'found',
    record: {
      status,
      acceptedAtMs: Number(answer.acceptedAtMs ?? 0),
      echoEntryId: answer.echoEntryId ?? null,
      rejectionCode: status === 'rejected' ? (answer.rejectionCode ?? null) : null,
    },
  };
}
