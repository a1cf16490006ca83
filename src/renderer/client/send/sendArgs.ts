import { withoutAbsent } from '../../../foundation/withoutAbsent.ts';
import { type ComposerDraft, composerDraftOf } from './drafts/composerDraft.ts';
import type { PromptRecord, SendInput } from './sendRecord.ts';

export interface SendTrace {
  traceparent?: string;
  enterEpochMs: number;
}

/** What others may know of a send. */
export interface SendReceipt {
  nonce: string;
  agentId: string;
  isFork: boolean;
  attachmentCount: number;
  hasMessageText: boolean;
}

export interface SendArgs
  extends Omit<ComposerDraft, 'attachments'>,
    Pick<SendInput, 'agentId' | 'sessionId' | 'initiator' | 'sendPage' | 'automationWriteProvenance'> {
  attachments?: ComposerDraft['attachments'];
  /**
   * The composer that the prompt comes from. The journal empties it, and fills it again when it refuses the prompt;
   * the caller does neither, since only the journal knows when the text is safe in the other place.
   */
  draftSlotKey?: string;
  authoredThreadRootId?: string;
  /** For a prompt from elsewhere, such as a new chat. The caller empties that once the journal has the prompt. */
  writtenIn?: PromptRecord['writtenIn'];
  /** It must not overtake what other windows are sending to the Bot. Else each window keeps only its own order. */
  waitsForOtherWindows?: boolean;
  /** Refuses the send when another account is signed in. */
  expectedAccountSlot?: string;
  trace?: SendTrace;
  /** Called once the prompt's draft is stored, just before the journal stores the prompt. */
  onLeaving?(): void;
  /** Called when the prompt is stored and outlives the page, so that its row appears. */
  onJournaled?(receipt: SendReceipt): void;
}

export interface ResendArgs extends Pick<SendArgs, 'trace' | 'onJournaled'> {
  nonce: string;
}

export function promptRecordOf(
  args: SendArgs,
  { nonce, createdAtMs }: Pick<PromptRecord, 'nonce' | 'createdAtMs'>,
): PromptRecord {
  const { agentId, sessionId, initiator, sendPage, automationWriteProvenance } = args;
  const { draftSlotKey, authoredThreadRootId, writtenIn, waitsForOtherWindows, trace } = args;
  const draftRecovery = composerDraftOf({ ...args, attachments: args.attachments ?? [] });
  const { attachments, replySessionId: _, ...written } = draftRecovery;
  return {
    nonce,
    priorNonces: [],
    input: {
      ...written,
      ...withoutAbsent({ agentId, sessionId, initiator, sendPage, automationWriteProvenance }),
      attachmentPaths: attachments.map(({ path }) => path),
      attachmentNames: attachments.map(({ name }) => name),
    },
    attachments: attachments.map(({ path, name }) => ({ stagedPath: path, name })),
    draftRecovery,
    ...withoutAbsent({ draftSlotKey, authoredThreadRootId, writtenIn, waitsForOtherWindows, trace }),
    createdAtMs,
  };
}

export const receiptOf = ({ nonce, input }: PromptRecord): SendReceipt => ({
  nonce,
  agentId: input.agentId,
  isFork: input.isFork === true,
  attachmentCount: input.attachmentPaths.length,
  hasMessageText: input.prompt !== '',
});
