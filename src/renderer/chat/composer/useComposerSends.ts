import { useMemo, useState } from 'react';
import { ClientError } from '../../../foundation/resources/clientFailure.ts';
import { isRebuild } from '../../client/box/rebuild/lockState.ts';
import type { DraftAttachment } from '../../client/send/drafts/composerDraft.ts';
import { composerPlaceOf, slotKeyOf } from '../../client/send/drafts/slotKeys.ts';
import type { SendReceipt } from '../../client/send/sendArgs.ts';
import {
  resendWithEffects,
  type SendPromptArgs,
  sendPromptWithEffects,
} from '../../client/send/sendPrompt.ts';
import { useClient } from '../../client/useClient.tsx';
import { captureError, reportOutcome } from '../../platform/errorReports.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { useStoreSelector } from '../../platform/stores/useStoreSelector.ts';
import { measureSend } from './measureSend.ts';
import { sendFailureTextOf } from './sendFailures.ts';

export type ComposerPrompt = Omit<SendPromptArgs, 'agentId' | 'trace'>;

export interface ComposerSends {
  /** The same object while the conversation is the same: every row of the conversation has it. */
  actions: {
    sendPrompt: (prompt: ComposerPrompt & { onRefused?(): void }) => void;
    resendFailed: (nonce: string) => void;
    deleteFailed: (nonce: string) => void;
    cancelQueued: (nonce: string) => void;
    dismissFailure: () => void;
  };
  /** Why the last prompt didn't go out. */
  failureText: string | null;
}

interface Failure {
  chatKey: string;
  code: string;
  reason?: string;
  /** A resend leaves its row in the conversation, and so does a late refusal. */
  after: 'send' | 'resend';
  attachments?: readonly DraftAttachment[];
}

/** The sends of one Bot's chat: measured, and with their failures put into words. */
export function useComposerSends(chat: { id: string; name: string; sessionId?: string }): ComposerSends {
  const { id: agentId, name, sessionId } = chat;
  const say = useTranslate();
  const client = useClient();
  const [failure, setFailure] = useState<Failure | null>(null);
  // A thread and its Bot's main chat can stand side by side.
  const chatKey = slotKeyOf(composerPlaceOf(agentId, sessionId ?? ''));
  const refusal = useStoreSelector(client.sendJournal.refusals, (all) =>
    all.findLast((one) => one.chatKey === chatKey),
  );

  const actions = useMemo<ComposerSends['actions']>(() => {
    const { sendJournal } = client;
    const dismissFailure = () => {
      setFailure(null);
      sendJournal.dismissRefusals(chatKey);
    };
    const enter = () => {
      dismissFailure();
      return measureSend(client);
    };
    const tell = (facts: Pick<Failure, 'after' | 'attachments'>) => (error: unknown) => {
      if (error instanceof ClientError)
        setFailure({ chatKey, code: error.failure.code, reason: error.message, ...facts });
      else captureError(error, { area: 'send-prompt' });
    };
    return {
      sendPrompt({ onRefused, ...prompt }) {
        const { trace, onJournaled } = enter();
        const measured = (receipt: SendReceipt) => {
          onJournaled(receipt);
          prompt.onJournaled?.(receipt);
        };
        const args = { ...prompt, agentId, ...(sessionId && { sessionId }), trace, onJournaled: measured };
        sendPromptWithEffects(client, args).catch((error: unknown) => {
          onRefused?.();
          tell({ after: 'send', attachments: prompt.attachments })(error);
        });
      },
      resendFailed(nonce) {
        if (isRebuild(client.computerRebuild.lockSnapshots.get().kind)) return;
        resendWithEffects(client, { nonce, ...enter() }).catch(tell({ after: 'resend' }));
      },
      deleteFailed(nonce) {
        dismissFailure();
        reportOutcome('delete-unsent', sendJournal.deleteFailed(nonce));
      },
      cancelQueued: (nonce) => reportOutcome('cancel-unsent', sendJournal.cancelQueued(nonce)),
      dismissFailure,
    };
  }, [agentId, sessionId, chatKey, client]);

  const late: Failure | undefined = refusal && {
    chatKey,
    code: refusal.failureCode,
    reason: refusal.reason,
    after: refusal.returned ? 'send' : 'resend',
    attachments: refusal.returned?.draft.attachments,
  };
  const shown = failure?.chatKey === chatKey ? failure : late;
  const why = shown && sendFailureTextOf(shown.code, shown.after);
  const files = shown?.attachments?.map((file) => file.name).join(', ') ?? '';
  return { actions, failureText: why ? say(why, { name, files, reason: shown.reason ?? '' }) : null };
}
