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
  /** Names the send that brought the entry here. */
  clientNonce?: string;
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
        fromAgent?: { id: string; name?: string };
        toAgent?: { id: string; name?: string };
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
        author?: EntryAuthor;
        boxRequestId?: string;
        respondedValue?: unknown;
        respondedValueEchoed?: boolean;
        widgetDismissed?: boolean;
        widgetSkipped?: boolean;
        secretProvided?: boolean;
        formResolution?: unknown;
        formFieldOutcomes?: readonly { id: string; filled?: boolean; fillFailed?: boolean }[];
        draftSendState?: unknown;
        draftSaveState?: unknown;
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
  | Entry<'mcp-app', { resourceUri: string; serverIdentifier: string }>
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
