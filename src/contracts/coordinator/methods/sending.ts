import { agentId, nonEmptyText, number, text } from '../../../foundation/validate/namedValidators.ts';
import { rpcOptional } from '../../../foundation/validate/rpcValidator.ts';
import { sessionId } from '../entryArgs.ts';
import { forPerson } from '../methodDeclaration.ts';
import type { ReplySchema } from '../replySchema.ts';
import { sendPromptArgs } from '../sendPromptArgs.ts';

export interface PromptAcceptance {
  status: 'accepted' | 'pending' | 'rejected';
  /** The entry that shows the prompt in the transcript. */
  echoEntryId: string | null;
  acceptedAtMs: number;
  rejectionCode: string | null;
}

const acceptanceReply: ReplySchema = {
  anyOf: [
    { type: 'object', properties: { outcome: { const: 'not-found' } } },
    { type: 'object', properties: { outcome: { const: 'unknown-durability' } } },
    {
      type: 'object',
      required: ['record'],
      properties: {
        outcome: { const: 'found' },
        record: { type: 'object', required: ['status'], properties: { status: { type: 'string' } } },
      },
    },
  ],
};

export const sendingMethods = {
  sendPrompt: forPerson<{ accepted?: boolean } | null>({
    reply: { type: ['object', 'null'], properties: { accepted: { type: 'boolean' } } },
    timeoutMs: 25_000,
  }).args(sendPromptArgs),
  /** An answer that isn't understood must not pass for "never arrived", or the prompt would go out again. */
  promptAcceptanceStatus: forPerson<
    { outcome: 'not-found' | 'unknown-durability' } | { outcome: 'found'; record: PromptAcceptance }
  >({ reply: acceptanceReply, isReplyExact: true }).args({
    agentId,
    clientNonce: nonEmptyText,
    sessionId,
    taskId: rpcOptional(text),
    /** Account whose box was asked to take the prompt. */
    accountSlot: rpcOptional(text),
    /**
     * When the prompt was first sent under this nonce. A side that has forgotten that time can't say that the prompt
     * never came.
     */
    firstSentAtMs: rpcOptional(number),
  }),
  interruptAgentRun: forPerson().args({ id: agentId, sessionId }),
};
