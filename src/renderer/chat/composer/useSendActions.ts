import { useCallback, useMemo, useState } from 'react';
import { ClientError } from '../../../foundation/resources/clientFailure.ts';
import { useClient } from '../../client/useClient.tsx';
import { captureError, reportOutcome } from '../../platform/errorReports.ts';
import type { SendActions } from '../entry-views/delivery/RowDeliveryFooter.tsx';

export interface ComposerSendActions {
  sendPrompt: (prompt: string, consumedDraftId?: string) => void;
  /** The same object from one render to the next: every row of the conversation has it. */
  rowActions: SendActions;
  /** The Bot has just refused a message, whose text is back with its author. */
  isRefused: boolean;
  clearRefusal: () => void;
}

export function useSendActions(agentId: string): ComposerSendActions {
  const { sendJournal, drafts } = useClient();
  const [refusedBy, setRefusedBy] = useState<string | null>(null);

  const sendPrompt = useCallback(
    (prompt: string, consumedDraftId?: string) => {
      setRefusedBy(null);
      sendJournal.sendPrompt({ agentId, prompt, consumedDraftId }).catch((error: unknown) => {
        if (!(error instanceof ClientError)) captureError(error, { area: 'send-prompt' });
        const written = drafts.snapshotsFor(agentId).get();
        drafts.setDraftText(agentId, written ? `${prompt}\n\n${written}` : prompt);
        setRefusedBy(agentId);
      });
    },
    [agentId, sendJournal, drafts],
  );
  const rowActions = useMemo<SendActions>(
    () => ({
      resendFailed: (nonce) => reportOutcome('resend', sendJournal.resendFailed(nonce)),
      deleteFailed: (nonce) => reportOutcome('delete-unsent', sendJournal.deleteFailed(nonce)),
    }),
    [sendJournal],
  );
  return {
    sendPrompt,
    rowActions,
    isRefused: refusedBy === agentId,
    clearRefusal: () => setRefusedBy(null),
  };
}
