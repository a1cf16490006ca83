import type { SendPromptArgs } from '../../../../contracts/coordinator/sendPromptArgs.ts';
import type { PromptAcceptance } from '../../../../contracts/coordinator/methods/sending.ts';
import type { MethodReply } from '../../../../contracts/coordinator/methodTable.ts';
import { OrvoBotSendStatus } from '../../../../proto/duzaziru/v1/chat_turns_pb.js';
import type { BackendAccess } from '../../../accounts/backend/backendAccess.ts';
import { chatTurns } from './chatTurns.ts';

const STATUS_TIMEOUT_MS = 10_000;

const STATUSES: ReadonlyMap<OrvoBotSendStatus, PromptAcceptance['status']> = new Map([
  [OrvoBotSendStatus.ACCEPTED, 'accepted'],
  [OrvoBotSendStatus.REJECTED, 'rejected'],
  [OrvoBotSendStatus.PENDING, 'pending'],
]);

export type SentPrompt = Pick<SendPromptArgs, 'agentId' | 'clientNonce' | 'sessionId' | 'taskId'>;

/** Asks the backend what has become of a prompt. */
export async function readSendStatus(
  { agentId, clientNonce, sessionId, taskId }: SentPrompt,
  access: BackendAccess,
): Promise<MethodReply<'promptAcceptanceStatus'>> {
  const { service, callOptions } = chatTurns(access, STATUS_TIMEOUT_MS);
  const answer = await service().getOrvoBotSendStatus(
    { agentId, messageId: clientNonce, sessionId: sessionId ?? '', taskId },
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
