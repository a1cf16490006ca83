import { agentId, flag, number } from '../../../foundation/validate/namedValidators.ts';
import { rpcObject, rpcOptional } from '../../../foundation/validate/rpcValidator.ts';
import { sessionId } from '../entryArgs.ts';
import { forPerson, inBackground, withoutDemand } from '../methodDeclaration.ts';
import type { ReplySchema } from '../replySchema.ts';
import type { TailPage } from '../tailPage.ts';

export const tailReadArgs = rpcObject({
  id: agentId,
  limit: number,
  sessionId,
  beforeSeq: rpcOptional(number),
  unreadBoundaryAt: rpcOptional(number),
  background: rpcOptional(flag),
});

const stampReply: ReplySchema = {
  type: 'object',
  required: ['replicaKey', 'epoch', 'sequence'],
  properties: { replicaKey: { type: 'string' }, epoch: { type: 'string' }, sequence: { type: 'number' } },
};
const tailPageReply: ReplySchema = {
  type: 'object',
  required: ['entries'],
  properties: {
    // The pages check each entry, so that a bad one doesn't cost the whole conversation.
    entries: { type: 'array' },
    nextBeforeSeq: { type: 'number' },
    precedingTimestampMs: { type: 'number' },
    ordered: stampReply,
  },
};

const tailRead = { reply: tailPageReply, timeoutMs: 20_000 };

export interface OutlineRow {
  id: string;
  /** `wake`: something that the Bot had subscribed to began the turn. `sent`: it said this to the user. */
  kind: 'human' | 'wake' | 'sent' | 'assistant';
  text: string;
  turn: number;
  /** The person who wrote it, if that wasn't the Bot. */
  submitter?: string;
  wake?: { source: 'slack' | 'github' | 'linear' | 'stellun' | 'unknown'; url?: string };
}

export const transcriptMethods = {
  /** With `isReadMarkFailed`, the chat still counts as unread. */
  openAgentTail: forPerson<TailPage & { isReadMarkFailed?: true }>(tailRead).args(tailReadArgs),
  getAgentTranscriptTail: forPerson<TailPage>(tailRead).args(tailReadArgs),
  getAgentTranscript: inBackground().anyRecord,
  getAgentTranscriptPage: inBackground().anyRecord,
  openAgent: inBackground().anyRecord,
  openAgentWindowed: inBackground().anyRecord,
  getAgentTranscriptWindow: inBackground().anyRecord,
  getAgentThread: inBackground().anyRecord,
  getConversationOutline: forPerson<OutlineRow[]>({
    servedBy: 'box',
    reply: {
      type: 'array',
      items: {
        type: 'object',
        required: ['id', 'kind', 'text'],
        properties: { id: { type: 'string' }, kind: { type: 'string' }, text: { type: 'string' } },
      },
    },
  }).args({ id: agentId }),
  noteMountedAgent: withoutDemand().args({ id: agentId }),
  noteTranscriptOpened: withoutDemand().args({ id: agentId, sessionId }),
};
