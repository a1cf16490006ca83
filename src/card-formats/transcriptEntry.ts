import { harmlessValue } from '../foundation/validate/harmlessValue.ts';
import {
  anyValue,
  choice,
  flag,
  nonEmptyText,
  number,
  text,
} from '../foundation/validate/namedValidators.ts';
import { payloadMatching } from '../foundation/validate/payload.ts';
import { isKeyOf, isUnknownRecord } from '../foundation/validate/records.ts';
import { type Checked, rpcArray, rpcOptional } from '../foundation/validate/rpcValidator.ts';
import { openRecord } from './checks/openRecord.ts';

const maybe = {
  text: rpcOptional(text),
  number: rpcOptional(number),
  flag: rpcOptional(flag),
  /** Its form is checked where it is read. */
  value: rpcOptional(anyValue),
};

/** What a Bot sent. `type` says which card shows it; a text is plain prose. */
export type SendMessagePayload = Readonly<Record<string, unknown>> &
  ({ type: 'text'; content: string } | { type: string; content?: unknown });

const payload = payloadMatching(
  'message',
  (value): value is SendMessagePayload =>
    hasTexts(value, 'type') && (value.type !== 'text' || hasTexts(value, 'content')),
);

const author = openRecord({ kind: maybe.text, id: maybe.text, name: maybe.text });
export type EntryAuthor = Checked<typeof author>;

/** The other side of a message between agents: a Bot, unless `kind` says otherwise. */
const peer = openRecord({ id: text, name: maybe.text, kind: maybe.text });
export type EntryPeer = Checked<typeof peer>;

const ofEveryKind = {
  id: nonEmptyText,
  /** The place in the transcript. An entry that only this page knows has none yet. */
  seq: maybe.number,
  timestampMs: maybe.number,
  replyTo: maybe.text,
  /** What the entry replies to, as it read when the reply was written. */
  replyQuote: maybe.text,
  /** Names the send that brought the entry here. */
  clientNonce: maybe.text,
  /** The task in whose thread the entry was written. */
  taskId: maybe.text,
};

/** The fields that this version relies on, by the entry's kind. */
const entriesByKind = {
  message: openRecord({
    ...ofEveryKind,
    content: text,
    role: maybe.text,
    isStreaming: maybe.flag,
    /** The turn that the entry began, or belongs to. */
    requestId: maybe.text,
    batchId: maybe.text,
    channel: maybe.text,
    author: rpcOptional(author),
    channelSender: maybe.text,
    fromUser: rpcOptional(openRecord({ authId: maybe.text, name: maybe.text, avatarUrl: maybe.text })),
    fromAgent: rpcOptional(peer),
    toAgent: rpcOptional(peer),
    locallyAuthored: maybe.flag,
    richText: maybe.text,
    reactions: maybe.value,
  }),
  'send-message': openRecord({
    ...ofEveryKind,
    message: payload,
    /** More of the text is on its way. */
    streaming: maybe.flag,
    requestId: maybe.text,
    batchId: maybe.text,
    reactions: maybe.value,
    author: rpcOptional(author),
    /** In a group chat, the one person whom a request is for. */
    targeted: rpcOptional(
      openRecord({
        forUser: rpcOptional(openRecord({ authId: maybe.text, name: maybe.text })),
        roomLineId: maybe.text,
        /** The conversation in which the Bot waits for the answer. */
        answerAt: rpcOptional(openRecord({ agentId: maybe.text, sessionId: maybe.text })),
      }),
    ),
    /** Link to the message in the channel of another service. */
    channelPermalink: maybe.text,
    boxRequestId: maybe.text,
    boxInstruction: maybe.text,
    boxResolution: maybe.text,
    respondedValue: maybe.value,
    respondedValueEchoed: maybe.flag,
    widgetDismissed: maybe.flag,
    widgetSkipped: maybe.flag,
    secretProvided: maybe.flag,
    /** `retryable` asks the user once more. */
    credentialResolution: maybe.value,
    formResolution: maybe.value,
    formSubmissionEffect: maybe.value,
    formFieldOutcomes: rpcOptional(
      rpcArray(openRecord({ id: text, filled: maybe.flag, fillFailed: maybe.flag })),
    ),
    draftSendState: maybe.value,
    draftSaveState: maybe.value,
    draftRoute: maybe.value,
    draftRouteVerified: maybe.value,
    draftSendRefused: maybe.value,
    draftSendRefusedReason: maybe.value,
    draftSendRetry: maybe.value,
    draftSendError: maybe.value,
    /** In an exchange with a coding run: what woke it to say this, and the files that this names. */
    cloudAgentWake: rpcOptional(
      openRecord({
        source: choice('slack', 'github', 'linear', 'stellun', 'unknown'),
        url: maybe.text,
        atMs: maybe.number,
      }),
    ),
    cloudAgentArtifacts: rpcOptional(rpcArray(openRecord({ path: text, boxPath: text, sizeBytes: number }))),
  }),
  'user-attachment': openRecord({
    ...ofEveryKind,
    file_path: text,
    file_name: maybe.text,
    batchId: maybe.text,
    author: rpcOptional(author),
    width: maybe.number,
    height: maybe.number,
  }),
  'tool-call': openRecord({ ...ofEveryKind, name: text, status: maybe.text, summary: maybe.text }),
  'mcp-app': openRecord({
    ...ofEveryKind,
    resourceUri: text,
    serverIdentifier: text,
    /** The call whose result the app shows. */
    toolCallId: maybe.text,
    toolName: maybe.text,
    toolArgumentsJson: maybe.text,
    toolResultJson: maybe.text,
  }),
  notice: openRecord({
    ...ofEveryKind,
    text,
    /** Facts behind the text, with which it is said in the user's language. */
    copy: maybe.value,
  }),
  'voice-call': openRecord({
    ...ofEveryKind,
    call: openRecord({ callId: text, durationMs: maybe.number, ending: maybe.text }),
  }),
  event: openRecord({
    ...ofEveryKind,
    event: payloadMatching('event', (value): value is Readonly<Record<string, unknown>> & { type: string } =>
      hasTexts(value, 'type'),
    ),
  }),
  feedback: openRecord({
    ...ofEveryKind,
    requestId: text,
    type: maybe.text,
    meetingId: maybe.text,
    state: maybe.text,
    sentiment: maybe.text,
  }),
  'labeler-question': openRecord({
    ...ofEveryKind,
    labeler: text,
    verdict: text,
    requestId: text,
    question: text,
    state: text,
    target: payloadMatching(
      'target',
      (value): value is Readonly<Record<string, unknown>> & { kind: string } => hasTexts(value, 'kind'),
    ),
    options: rpcArray(
      payloadMatching(
        'option',
        (value): value is string | Record<string, unknown> =>
          typeof value === 'string' || isUnknownRecord(value),
      ),
    ),
    answer: maybe.value,
    stopAsking: maybe.flag,
  }),
};

type EntriesByKind = typeof entriesByKind;

/** One item of a conversation. Kinds that this version doesn't know come too, so a `switch` needs its `default`. */
export type TranscriptEntry = {
  [Kind in keyof EntriesByKind]: { kind: Kind } & Checked<EntriesByKind[Kind]>;
}[keyof EntriesByKind];

export type EntryOfKind<Kind extends TranscriptEntry['kind']> = Extract<TranscriptEntry, { kind: Kind }>;

export type SendMessageEntry = EntryOfKind<'send-message'>;

const ofUnknownKind = openRecord(ofEveryKind);
const NAME_OF_A_KIND = /^[a-z][\w.-]{0,63}$/i;

/**
 * The only way in for entries that a service sends or the disk holds: what comes out has the fields of its type, and can be
 * handled without care. Null when something is missing that the entry's kind relies on.
 */
export function readTranscriptEntry(value: unknown): TranscriptEntry | null {
  const entry = harmlessValue(value);
  if (!isUnknownRecord(entry) || typeof entry.kind !== 'string' || !NAME_OF_A_KIND.test(entry.kind))
    return null;
  const form = isKeyOf(entriesByKind, entry.kind) ? entriesByKind[entry.kind] : ofUnknownKind;
  const read = form.check(entry, []);
  if (!read.ok) return null;
  // The fields of a kind leave out its name.
  const known = read.value as TranscriptEntry;
  return known.kind === 'feedback' && known.type === 'meeting' && !known.meetingId ? null : known;
}

const hasTexts = (value: unknown, ...fields: string[]): value is Record<string, unknown> =>
  isUnknownRecord(value) && fields.every((field) => typeof value[field] === 'string');
