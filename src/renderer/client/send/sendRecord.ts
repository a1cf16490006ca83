import { parseAgentId } from '../../../foundation/model/bots/agentId.ts';
import { isUnknownRecord } from '../../../foundation/validate/records.ts';
import type { OptimisticSend } from '../transcript/optimisticSends.ts';
import type { Postponement } from './delivery.ts';

export interface SendInput {
  agentId: string;
  prompt: string;
  sessionId?: string;
}

/** A prompt that isn't in the transcript yet, as it is kept until then. */
export interface SendRecord {
  nonce: string;
  input: SendInput;
  createdAtMs: number;
  /** What it was in the composer, which is emptied for good only once the record is kept. */
  consumedDraftId?: string;
  /** Why the box refused it. Without one, it is to go out. */
  refusal: string | null;
}

export function parseSendRecord(value: unknown): SendRecord | null {
  if (!isUnknownRecord(value) || !isUnknownRecord(value.input)) return null;
  const { nonce, createdAtMs, consumedDraftId, refusal } = value;
  const { prompt, sessionId } = value.input;
  const agentId = parseAgentId(value.input.agentId);
  if (typeof nonce !== 'string' || nonce === '' || agentId === null || typeof prompt !== 'string')
    return null;
  return {
    nonce,
    input: { agentId, prompt, ...(typeof sessionId === 'string' && { sessionId }) },
    createdAtMs: typeof createdAtMs === 'number' ? createdAtMs : 0,
    ...(typeof consumedDraftId === 'string' && { consumedDraftId }),
    refusal: typeof refusal === 'string' ? refusal : null,
  };
}

export const OPTIMISTIC_ID_PREFIX = 'optimistic:';

/** The record as a row of the conversation. */
export const optimisticSendOf = (
  { nonce, input, createdAtMs, refusal }: SendRecord,
  postponed: Postponement,
): OptimisticSend => ({
  nonce,
  status: refusal !== null ? 'failed' : postponed === 'queued' ? 'queued' : 'pending',
  ...(postponed === 'undelivered' && { isUndelivered: true }),
  entries: [
    {
      id: OPTIMISTIC_ID_PREFIX + nonce,
      kind: 'message',
      role: 'user',
      content: input.prompt,
      clientNonce: nonce,
      timestampMs: createdAtMs,
    },
  ],
});
