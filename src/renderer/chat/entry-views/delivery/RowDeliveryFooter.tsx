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

const cancellerOf = (nonce: string, { sendActions, onAfterAction }: RowDeliveryNoticeProps) =>
  sendActions?.cancelQueued &&
  (() => {
    sendActions.cancelQueued?.(nonce);
    onAfterAction?.();
  });

export function RowDeliveryNotice(props: RowDeliveryNoticeProps) {
  const { sendState, role, sendActions, onAfterAction } = props;
  const { ownedFailedNonce, undeliveredNonce, queuedNonce, isCancelRefused, isResendWithheld } = sendState;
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
  if (queuedNonce !== undefined)
    return <QueuedNotice {...{ isCancelRefused }} onCancel={cancellerOf(queuedNonce, props)} />;
  return <SentWhileOfflineNotice composedAtMs={sendState.sentWhileOfflineAtMs} />;
}

/** Under a message of the user's that hasn't arrived. */
export const RowDeliveryFooter = memo(function RowDeliveryFooter(
  props: RowDeliveryNoticeProps & { isTransportDown: boolean },
) {
  const { sendingSinceMs, sendingNonce, pendingNonce } = props.sendState;
  const sending = sendingSinceMs !== undefined && !props.isTransportDown && (
    <SendingIndicator key={sendingNonce} sinceMs={sendingSinceMs} />
  );
  return (
    <>
      <RowDeliveryNotice {...props} />
      {pendingNonce !== undefined && (
        <UploadProgress
          nonce={pendingNonce}
          onCancel={cancellerOf(pendingNonce, props)}
          otherwise={sending}
        />
      )}
    </>
  );
});
