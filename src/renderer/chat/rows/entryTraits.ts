import type { SendMessageEntry, TranscriptEntry } from '../../../card-formats/transcriptEntry.ts';
import { fileKindOf } from '../../../foundation/model/files/fileKinds.ts';
import { logicalNonceOf } from '../../client/transcript/nonces.ts';
import { isAgentComm } from './agentComms.ts';

/** The side of the conversation. What is `other` never joins a bubble. */
export function roleClassOf(entry: TranscriptEntry): 'user' | 'assistant' | 'other' {
  if (entry.kind === 'user-attachment') return 'user';
  if (entry.kind === 'send-message') return 'assistant';
  if (entry.kind !== 'message' || isAgentComm(entry)) return 'other';
  return entry.role === 'user' ? 'user' : 'assistant';
}

const LATEST_DATE_MS = 8.64e15;

/** Null also for a time that no date can hold, since formatting it would throw. */
export const entryTimestampOf = ({ timestampMs }: TranscriptEntry): number | null =>
  typeof timestampMs === 'number' && Math.abs(timestampMs) <= LATEST_DATE_MS ? timestampMs : null;

export const sendNonceOf = ({ clientNonce }: TranscriptEntry): string | null =>
  typeof clientNonce === 'string' && clientNonce !== '' ? logicalNonceOf(clientNonce) : null;

/** The same for a message of the user's before and after it has arrived, unlike its row key. */
export function bubbleIdOf(entry: TranscriptEntry): string {
  const nonce = entry.kind === 'message' && entry.role === 'user' ? sendNonceOf(entry) : null;
  return nonce === null ? entry.id : `send:${nonce}`;
}

export const isSentAs = (entry: TranscriptEntry, type: string): boolean =>
  entry.kind === 'send-message' && entry.message.type === type;

/** The markdown of an entry that is a plain message, else null. */
export function entryTextOf(entry: TranscriptEntry): string | null {
  if (entry.kind === 'message') return entry.content;
  if (entry.kind !== 'send-message' || entry.message.type !== 'text') return null;
  return typeof entry.message.content === 'string' ? entry.message.content : null;
}

export function payloadListOf(entry: TranscriptEntry, field: 'images' | 'attachments'): readonly unknown[] {
  const list = entry.kind === 'send-message' ? entry.message[field] : undefined;
  return Array.isArray(list) ? list : [];
}

export const isRoutineEvent = (entry: TranscriptEntry): boolean =>
  entry.kind === 'event' && entry.event.type === 'automation-changed';

export const isCloudAgentLaunch = (entry: TranscriptEntry): boolean => isSentAs(entry, 'mivren-agent');

/** Pictures and films stand in the conversation as they are; other files get a card. */
export function isInlineAttachment({ message }: SendMessageEntry): boolean {
  if (message.type !== 'attachment' || typeof message.url !== 'string') return false;
  const kind = fileKindOf(message.url.split(/[?#]/, 1)[0] ?? '');
  return kind === 'image' || kind === 'video';
}

/** Shared by the attachments of one send. */
export function attachmentKeyOf(entry: TranscriptEntry): string | null {
  if (entry.kind === 'user-attachment') return `user:${sendNonceOf(entry) ?? entry.batchId ?? entry.id}`;
  if (entry.kind !== 'send-message' || !isInlineAttachment(entry)) return null;
  return `bot:${entry.author?.id ?? ''}:${entry.batchId ?? ''}`;
}

export const hasReactions = (entry: TranscriptEntry): boolean =>
  'reactions' in entry && Array.isArray(entry.reactions) && entry.reactions.length > 0;
