import { onAbort } from '../../../foundation/timing/abort.ts';
import { reportOutcome } from '../../platform/errorReports.ts';
import type { DesktopClient } from '../transport/desktopClient.ts';
import type { SendKey } from './outboxTranscript.ts';

export interface AttachmentCommitDeps {
  desktop: Pick<DesktopClient, 'commitStagedAttachments' | 'cancelAttachmentCommit'>;
  /** The Bot's files live in its store, and not in the box. */
  isStoreRouted(agentId: string): boolean;
  noteChatUploadCommitted(chat: Pick<SendKey, 'agentId' | 'sessionId'>): void;
}

/** Brings the files of a send to where its Bot finds them. Gives a path for each, or null. */
export const createAttachmentCommit =
  ({ desktop, isStoreRouted, noteChatUploadCommitted }: AttachmentCommitDeps) =>
  async (
    { agentId, sessionId, nonce }: SendKey,
    attachments: readonly { stagedPath: string; name: string }[],
    signal: AbortSignal,
  ): Promise<string[] | null> => {
    const storeRouted = isStoreRouted(agentId);
    onAbort(signal, () =>
      reportOutcome('attachment-commit', desktop.cancelAttachmentCommit({ progressKey: nonce })),
    );
    const paths = await desktop.commitStagedAttachments({
      agentId,
      ...(sessionId && { sessionId }),
      paths: attachments.map(({ stagedPath }) => stagedPath),
      filenames: attachments.map(({ name }) => name),
      storeRouted,
      progressKey: nonce,
    });
    if (storeRouted && paths?.length === attachments.length) noteChatUploadCommitted({ agentId, sessionId });
    return paths;
  };
