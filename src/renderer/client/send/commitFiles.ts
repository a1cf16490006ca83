import {
  ATTACHMENT_MISSING,
  ATTACHMENT_STORE_FULL,
  ATTACHMENT_TOO_LARGE,
} from '../../../contracts/host/attachments.ts';
import { ClientError } from '../../../foundation/resources/clientFailure.ts';
import { createDeadlinePolicy } from '../../../foundation/timing/deadline.ts';
import { captureError } from '../../platform/errorReports.ts';
import { failureCodes } from '../transport/failureCodes.ts';
import { isOpen, type OpenSend, type Outbox, sendKeyOf, storeStep } from './outbox.ts';
import type { SendKey } from './outboxTranscript.ts';

export interface AttachmentPort {
  /** Gives a path for each file, or null when the cloud couldn't be reached. */
  commit(
    key: SendKey,
    attachments: readonly { stagedPath: string; name: string }[],
    signal: AbortSignal,
  ): Promise<string[] | null>;
  /** The staged copies aren't needed any more. */
  discard(attachments: readonly { stagedPath: string }[]): void;
}

export type CommitOutcome =
  { kind: 'committed' } | { kind: 'try-later' } | { kind: 'refused'; failureCode: string };

const REFUSAL_CODES: Readonly<Record<string, string>> = {
  [ATTACHMENT_MISSING]: failureCodes.attachmentMissing,
  [ATTACHMENT_STORE_FULL]: failureCodes.attachmentStoreFull,
  [ATTACHMENT_TOO_LARGE]: failureCodes.attachmentTooLarge,
};
const LEAST_DEADLINE_MS = 120_000;
const SLOWEST_BYTES_PER_MS = 50;

function commitDeadlineFor({ record }: OpenSend, { clock }: Outbox) {
  const bytes = record.draftRecovery.attachments.reduce((sum, { size = 0 }) => sum + size, 0);
  const timeoutMs = LEAST_DEADLINE_MS + Math.ceil(bytes / SLOWEST_BYTES_PER_MS);
  return createDeadlinePolicy({ name: 'send-attachment-commit', timeoutMs, clock });
}

/** Uploads a send's files. Their paths are stored before it goes out: with other paths it would be another prompt. */
export async function commitFiles(outbox: Outbox, send: OpenSend): Promise<CommitOutcome> {
  const { nonce, attachments } = send.record;
  let paths: string[] | null;
  const upload = new AbortController();
  const startedPerfMs = outbox.clock.monotonicNow();
  send.upload = upload;
  outbox.noteProgress(nonce, 0);
  try {
    paths = await commitDeadlineFor(send, outbox).run(
      (signal) => outbox.attachments.commit(sendKeyOf(send.record), attachments, signal),
      upload.signal,
    );
  } catch (error) {
    if (upload.signal.aborted) return { kind: 'try-later' };
    // Nobody has refused the files: they wait for their account.
    if (error instanceof ClientError && error.failure.code === failureCodes.accountChanged) throw error;
    captureError(error, { area: 'attachment-commit', level: 'warning' });
    if (!(error instanceof ClientError) || error.failure.retry) return { kind: 'try-later' };
    return {
      kind: 'refused',
      failureCode: REFUSAL_CODES[error.failure.code] ?? failureCodes.attachmentUploadFailed,
    };
  } finally {
    send.upload = undefined;
    outbox.noteProgress(nonce, null);
  }
  if (!isOpen(outbox, send) || paths?.length !== attachments.length) return { kind: 'try-later' };

  outbox.onFilesCommitted?.({ nonce, startedPerfMs, endedPerfMs: outbox.clock.monotonicNow() });
  const stagedPaths = attachments.map(({ stagedPath }) => stagedPath);
  const committed = attachments.map((file, index) => ({
    ...file,
    committedPath: paths[index] || file.stagedPath,
  }));
  const attachmentPaths = committed.map(({ committedPath }) => committedPath);
  outbox.transcript.stagedSources.noteCommitted(stagedPaths, attachmentPaths);
  const facts = { attachments: committed, input: { ...send.record.input, attachmentPaths } };
  await storeStep(outbox, send, { facts });
  return { kind: 'committed' };
}
