import type { CoordinatorMethod } from '../../contracts/coordinator/methods.ts';
import { describeMismatch, type ReplySchema } from './replyCheck.ts';

const text: ReplySchema = { type: 'string' };
const number: ReplySchema = { type: 'number' };
const agent: ReplySchema = { type: 'object', required: ['id'], properties: { id: text } };
const created: ReplySchema = { type: 'object', required: ['agent'], properties: { agent } };
const stamp: ReplySchema = {
  type: 'object',
  required: ['replicaKey', 'epoch', 'sequence'],
  properties: { replicaKey: text, epoch: text, sequence: number },
};
const tailPage: ReplySchema = {
  type: 'object',
  required: ['entries'],
  properties: {
    entries: {
      type: 'array',
      items: { type: 'object', required: ['id', 'seq'], properties: { id: text, seq: number } },
    },
    nextBeforeSeq: number,
    precedingTimestampMs: number,
    ordered: stamp,
  },
};

/** Of the replies that coordinator and pages build on. Any other passes as it is. */
const schemas: Partial<Record<CoordinatorMethod, ReplySchema>> = {
  countAgents: number,
  listAgents: { type: 'array', items: agent },
  openAgentTail: tailPage,
  getAgentTranscriptTail: tailPage,
  sendPrompt: { type: ['object', 'null'], properties: { accepted: { type: 'boolean' } } },
  promptAcceptanceStatus: {
    anyOf: [
      { type: 'object', properties: { outcome: { const: 'not-found' } } },
      { type: 'object', properties: { outcome: { const: 'unknown-durability' } } },
      {
        type: 'object',
        required: ['record'],
        properties: {
          outcome: { const: 'found' },
          record: { type: 'object', required: ['status'], properties: { status: text } },
        },
      },
    ],
  },
  createAgent: created,
  createAgentFromTemplate: created,
  deleteAgents: { type: 'object', properties: { transcript: { type: 'array' } } },
  getHostSettings: { type: 'object' },
  setHostSettings: { type: 'object' },
  getHostStatus: { type: 'object' },
};

/** An answer that isn't understood must not pass for "never arrived", or the prompt would go out again. */
const exactMethods: readonly string[] = ['promptAcceptanceStatus'];

export function replyMismatch(method: string, reply: unknown): string | undefined {
  const schema = schemas[method as CoordinatorMethod];
  return schema && describeMismatch(schema, reply, { exact: exactMethods.includes(method) });
}
