import { memo } from 'react';
import type { SendActions } from '../pieces/TranscriptInteractions.tsx';
import {
  NotDeliveredNotice,
  QueuedNotice,
  SendingIndicator,
  SentWhileOfflineNotice,
} from './deliveryNotices.tsx';
import { FailedSendActions } from './FailedSendActions.tsx';
import type { RowSendState } from './rowSendState.ts';
import { UploadProgress } from './UploadProgress.tsx';

export interface RowDeliveryNoticeProps {
  sendState: RowSendState;
  role: 'user' | null;
  sendActions?: SendActions;
  onAfterAction?: () => void;
}

export function RowDeliveryNotice({ sendState, role, sendActions, onAfterAction }: RowDeliveryNoticeProps) {
  const { ownedFailedNonce, undeliveredNonce, isResendWithheld } = sendState;
  const nonce = ownedFailedNonce ?? (role === 'user' ? undeliveredNonce : undefined);
  if (nonce !== undefined && sendActions) {
    const kind = ownedFailedNonce === undefined ? 'undelivered' : 'failed';
    const run = (action: 'resendFailed' | 'deleteFailed') => () => {
      sendActions[action](nonce);
      onAfterAction?.();
    };
    const onResend = kind === 'undelivered' && isResendWithheld ? undefined : run('resendFailed');
    return <FailedSendActions {...{ kind, nonce, onResend }} onDelete={run('deleteFailed')} />;
  }
  if (role !== 'user') return null;
  if (undeliveredNonce !== undefined) return <NotDeliveredNotice />;
  if (sendState.isQueued) return <QueuedNotice />;
  return <SentWhileOfflineNotice composedAtMs={sendState.sentWhileOfflineAtMs} />;
}

/** Under a message of the user's that hasn't arrived. */
export const RowDeliveryFooter = memo(function RowDeliveryFooter(
  props: RowDeliveryNoticeProps & { isTransportDown: boolean },
) {
  const { sendActions, onAfterAction } = props;
  const { sendingSinceMs, sendingNonce, pendingNonce } = props.sendState;
  const sending = sendingSinceMs !== undefined && !props.isTransportDown && (
    <SendingIndicator key={sendingNonce} sinceMs={sendingSinceMs} />
  );
  const cancel = (nonce: string) => () => {
    sendActions?.cancelQueued?.(nonce);
    onAfterAction?.();
  };
  return (
    <>
      <RowDeliveryNotice {...props} />
      {pendingNonce !== undefined && (
        <UploadProgress
          nonce={pendingNonce}
          onCancel={sendActions?.cancelQueued && cancel(pendingNonce)}
          otherwise={sending}
        />
      )}
    </>
  );
});
