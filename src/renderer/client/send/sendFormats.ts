import type { TranscriptEntry } from '../../../card-formats/transcriptEntry.ts';
import type { SendPromptArgs } from '../../../contracts/coordinator/sendPromptArgs.ts';
import { withoutAbsent } from '../../../foundation/withoutAbsent.ts';
import type { ArgsByKey } from '../transport/sessionAddress.ts';
import type { ComposerDraft } from './drafts/composerDraft.ts';
import { slotKeyOf } from './drafts/slotKeys.ts';
import type { PromptRecord } from './sendRecord.ts';

export const OPTIMISTIC_ID_PREFIX = 'optimistic:';

export const draftSlotKeyOf = ({ draftSlotKey, input, authoredThreadRootId }: PromptRecord): string =>
  draftSlotKey ?? slotKeyOf({ ...input, authoredThreadRootId });

/** The rows of a send until the box repeats it: its attachments, then its message. */
export function optimisticSendEntriesOf(
  nonce: string,
  draft: ComposerDraft,
  createdAtMs: number,
): TranscriptEntry[] {
  const { prompt, richText, attachments, replyToId, replyQuote, taskId, isFork } = draft;
  const id = OPTIMISTIC_ID_PREFIX + nonce;
  const shared = {
    timestampMs: createdAtMs,
    clientNonce: nonce,
    ...(attachments.length > 0 && { batchId: `${id}:batch` }),
    ...withoutAbsent({ replyTo: replyToId, replyQuote }),
    ...(isFork && { branched: true }),
  };
  const files = attachments.map(
    ({ path, name, size }, index): TranscriptEntry => ({
      kind: 'user-attachment',
      id: `${id}:a${index}`,
      file_path: path,
      file_name: name,
      ...withoutAbsent({ byteSize: size }),
      ...shared,
    }),
  );
  if (prompt === '') return files;
  const message: TranscriptEntry = {
    kind: 'message',
    id,
    role: 'user',
    content: prompt,
    isStreaming: false,
    ...(richText && { richText }),
    ...withoutAbsent({ taskId }),
    ...shared,
  };
  return [...files, message];
}

export function sendPromptRequestOf(record: PromptRecord): ArgsByKey<SendPromptArgs> {
  const { isFork, sessionId, attachmentPaths, attachmentNames, ...written } = record.input;
  return withoutAbsent({
    ...written,
    clientNonce: record.nonce,
    directAddressedAcceptance: true as const,
    source: 'chat' as const,
    ...record.trace,
    firstSentAtMs: record.firstSentAtMs,
    composedAtMs: record.queuedAtMs,
    ...(isFork && { isFork }),
    ...(sessionId && { sessionId }),
    ...(attachmentPaths.length > 0 && { attachmentPaths, attachmentNames }),
  });
}
