import { isUnknownRecord } from '../foundation/validate/records.ts';

/** What a Bot sent. `type` says which card shows it; a text is plain prose. */
export type SendMessagePayload = Readonly<Record<string, unknown>> &
  ({ type: 'text'; content: string } | { type: string; content?: unknown });

export interface EntryAuthor {
  kind?: string;
  id?: string;
  name?: string;
}

interface EntryFields {
  id: string;
  /** The place in the transcript. An entry that only this page knows has none yet. */
  seq?: number;
  timestampMs?: number;
  replyTo?: string;
  /** What the entry replies to, as it read when the reply was written. */
  replyQuote?: string;
  /** Names the send that brought the entry here. */
  clientNonce?: string;
  /** The task in whose thread the entry was written. */
  taskId?: string;
}

/** The other side of a message between agents: a Bot, unless `kind` says otherwise. */
export interface EntryPeer {
  id: string;
  name?: string;
  kind?: string;
}

type Entry<Kind extends string, Fields> = EntryFields & { kind: Kind } & Fields;

/** One item of a conversation. Kinds that this version doesn't know come too, so a `switch` needs its `default`. */
export type TranscriptEntry =
  | Entry<
      'message',
      {
        content: string;
        role?: string;
        isStreaming?: boolean;
        batchId?: string;
        channel?: string;
        author?: EntryAuthor;
        channelSender?: string;
        fromUser?: { authId?: string; name?: string; avatarUrl?: string };
        fromAgent?: EntryPeer;
        toAgent?: EntryPeer;
        locallyAuthored?: boolean;
        richText?: string;
        reactions?: unknown;
      }
    >
  | Entry<
      'send-message',
      {
        message: SendMessagePayload;
        /** More of the text is on its way. */
        streaming?: boolean;
        batchId?: string;
        reactions?: unknown;
        author?: EntryAuthor;
        /** In a group chat, the one person whom a request is for. */
        targeted?: {
          forUser?: { authId?: string; name?: string };
          roomLineId?: string;
          /** The conversation in which the Bot waits for the answer. */
          answerAt?: { agentId?: string; sessionId?: string };
        };
        boxRequestId?: string;
        boxInstruction?: string;
        boxResolution?: string;
        respondedValue?: unknown;
        respondedValueEchoed?: boolean;
        widgetDismissed?: boolean;
        widgetSkipped?: boolean;
        secretProvided?: boolean;
        /** `retryable` asks the user once more. */
        credentialResolution?: unknown;
        formResolution?: unknown;
        formSubmissionEffect?: unknown;
        formFieldOutcomes?: readonly { id: string; filled?: boolean; fillFailed?: boolean }[];
        draftSendState?: unknown;
        draftSaveState?: unknown;
        draftRoute?: unknown;
        draftRouteVerified?: unknown;
        draftSendRefused?: unknown;
        draftSendRefusedReason?: unknown;
        draftSendRetry?: unknown;
        draftSendError?: unknown;
        /** In an exchange with a coding run: what woke it to say this, and the files that this names. */
        cloudAgentWake?: { source: 'slack' | 'github' | 'linear' | 'stellun' | 'unknown'; url?: string };
        cloudAgentArtifacts?: readonly { path: string; boxPath: string; sizeBytes: number }[];
      }
    >
  | Entry<
      'user-attachment',
      {
        file_path: string;
        file_name?: string;
        batchId?: string;
        author?: EntryAuthor;
        width?: number;
        height?: number;
      }
    >
  | Entry<'tool-call', { name: string; status?: string; summary?: string }>
  | Entry<
      'mcp-app',
      {
        resourceUri: string;
        serverIdentifier: string;
        /** The call whose result the app shows. */
        toolCallId?: string;
        toolName?: string;
        toolArgumentsJson?: string;
        toolResultJson?: string;
      }
    >
  | Entry<'notice', { text: string }>
  | Entry<'voice-call', { call: { callId: string; durationMs?: number; ending?: string } }>
  | Entry<'event', { event: Readonly<Record<string, unknown>> & { type: string } }>
  | Entry<
      'feedback',
      { requestId: string; type?: string; meetingId?: string; state?: string; sentiment?: string }
    >
  | Entry<
      'labeler-question',
      {
        labeler: string;
        verdict: string;
        requestId: string;
        question: string;
        state: string;
        target: Readonly<Record<string, unknown>> & { kind: string };
        options: readonly unknown[];
        answer?: unknown;
        stopAsking?: boolean;
      }
    >;

export type EntryOfKind<Kind extends TranscriptEntry['kind']> = Extract<TranscriptEntry, { kind: Kind }>;

export type SendMessageEntry = EntryOfKind<'send-message'>;

/** Whether the fields are there that the entry's kind relies on. A kind of a later version needs only its name. */
export function isValidPersistedEntry(value: unknown): value is TranscriptEntry {
  if (!isUnknownRecord(value) || typeof value.id !== 'string' || value.id === '') return false;
  switch (value.kind) {
    case 'send-message':
      return (
        hasTexts(value.message, 'type') &&
        (value.message.type !== 'text' || hasTexts(value.message, 'content'))
      );
    case 'message':
      return hasTexts(value, 'content');
    case 'user-attachment':
      return hasTexts(value, 'file_path');
    case 'tool-call':
      return hasTexts(value, 'name');
    case 'mcp-app':
      return hasTexts(value, 'resourceUri', 'serverIdentifier');
    case 'notice':
      return hasTexts(value, 'text');
    case 'voice-call':
      return hasTexts(value.call, 'callId');
    case 'event':
      return hasTexts(value.event, 'type');
    case 'feedback':
      return hasTexts(value, 'requestId') && (value.type !== 'meeting' || hasTexts(value, 'meetingId'));
    case 'labeler-question':
      return (
        hasTexts(value, 'labeler', 'verdict', 'requestId', 'question', 'state') &&
        hasTexts(value.target, 'kind') &&
        Array.isArray(value.options) &&
        value.options.every((option) => typeof option === 'string' || isUnknownRecord(option))
      );
    default:
      return typeof value.kind === 'string' && /^[a-z][\w.-]{0,63}$/i.test(value.kind);
  }
}

const hasTexts = (value: unknown, ...fields: string[]): value is Record<string, unknown> =>
  isUnknownRecord(value) && fields.every((field) => typeof value[field] === 'string');
