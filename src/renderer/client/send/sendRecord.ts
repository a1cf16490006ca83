import {
  SEND_INITIATORS,
  SEND_PAGES,
  WRITE_PROVENANCES,
} from '../../../contracts/coordinator/sendPromptArgs.ts';
import {
  agentId,
  choice,
  flag,
  nonEmptyText,
  number,
  text,
} from '../../../foundation/validate/namedValidators.ts';
import { isOneOf } from '../../../foundation/validate/records.ts';
import {
  accepted,
  type Checked,
  rpcArray,
  rpcObject,
  rpcOptional,
  rpcValidator,
} from '../../../foundation/validate/rpcValidator.ts';
import { storedDraft } from './drafts/storedDraft.ts';

/** A value that this version doesn't know is dropped: it is no reason to lose the prompt. */
const ifOneOf = <const Value extends string>(values: readonly Value[]) =>
  rpcOptional(rpcValidator('anything', (value) => accepted(isOneOf(values, value) ? value : undefined)));

const sendInput = rpcObject({
  agentId,
  prompt: text,
  attachmentPaths: rpcArray(text),
  attachmentNames: rpcArray(text),
  richText: rpcOptional(text),
  replyToId: rpcOptional(text),
  replyQuote: rpcOptional(text),
  taskId: rpcOptional(text),
  sessionId: rpcOptional(text),
  isFork: rpcOptional(flag),
  automationWriteProvenance: rpcOptional(choice(...WRITE_PROVENANCES)),
  initiator: ifOneOf(SEND_INITIATORS),
  sendPage: ifOneOf(SEND_PAGES),
});

const sendRecord = rpcObject({
  /** The one that it goes out under at present. */
  nonce: nonEmptyText,
  /** Nonces that the box has rejected, oldest first. */
  priorNonces: rpcArray(nonEmptyText),
  input: sendInput,
  attachments: rpcArray(rpcObject({ stagedPath: text, committedPath: rpcOptional(text), name: text })),
  trace: rpcOptional(rpcObject({ traceparent: rpcOptional(text), enterEpochMs: number })),

  /** What its rows show, and what the composer gets back. */
  draftRecovery: storedDraft,
  draftSlotKey: rpcOptional(text),
  authoredThreadRootId: rpcOptional(text),
  consumedDraftId: rpcOptional(text),
  consumedDraftContentId: rpcOptional(text),
  /** The draft of another composer, such as a new chat's, that the prompt was written in. */
  writtenIn: rpcOptional(rpcObject({ slotKey: text, draftId: text, contentId: rpcOptional(text) })),

  /** It must not overtake earlier prompts to the Bot, whichever window has them. */
  waitsForOtherWindows: rpcOptional(flag),

  phase: choice('queued', 'accepted-awaiting-echo'),
  createdAtMs: number,
  /** No attempt has left this computer. Where it is missing, one may have. */
  isUnsent: rpcOptional(flag),
  /** When the prompt was found to have no connection to go out by. */
  queuedAtMs: rpcOptional(number),
  firstFlushAtMs: rpcOptional(number),
  firstSentAtMs: rpcOptional(number),
  priorFirstSentAtMs: rpcOptional(number),
  /** A failed send goes out again only when the user says so. */
  failedAtMs: rpcOptional(number),
  failureCode: rpcOptional(text),
  /** Whether the prompt went out without an answer, so that the box may have it. */
  awaitingHostDecision: rpcOptional(flag),
  /** The user has cancelled it, and it may have arrived. */
  isUnwanted: rpcOptional(flag),
});

export type SendInput = Checked<typeof sendInput>;

/** A prompt that isn't in the transcript yet, as it is stored under its account until then. */
export type SendRecord = Checked<typeof sendRecord>;

/** The prompt itself, without how it stands. */
export type PromptRecord = Omit<
  SendRecord,
  'phase' | 'failedAtMs' | 'failureCode' | 'awaitingHostDecision' | 'isUnwanted'
>;

export function parseSendRecord(value: unknown): SendRecord | null {
  const checked = sendRecord.check(value, []);
  if (!checked.ok) return null;
  const { attachmentPaths, attachmentNames } = checked.value.input;
  return attachmentPaths.length === attachmentNames.length ? checked.value : null;
}

const plainRecord = rpcObject({
  nonce: nonEmptyText,
  input: rpcObject({ agentId, prompt: text, sessionId: rpcOptional(text) }),
  createdAtMs: number,
  consumedDraftId: rpcOptional(text),
  refusal: rpcValidator('anything', (value) => accepted(typeof value === 'string' ? value : null)),
});

/** Version 1 knew plain text only. */
export function parsePlainSendRecord(value: unknown): SendRecord | null {
  const checked = plainRecord.check(value, []);
  if (!checked.ok) return null;
  const { input, refusal, ...rest } = checked.value;
  return {
    ...rest,
    priorNonces: [],
    input: { ...input, attachmentPaths: [], attachmentNames: [] },
    attachments: [],
    draftRecovery: { prompt: input.prompt, attachments: [] },
    phase: 'queued',
    ...(refusal !== null && { failedAtMs: rest.createdAtMs, failureCode: refusal }),
  };
}

export const isCommitted = ({ attachments }: PromptRecord): boolean =>
  attachments.every(({ committedPath }) => committedPath !== undefined);
