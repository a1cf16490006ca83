import { memo } from 'react';
import type { RowSendState } from '../../../client/send/sendStatesByEntry.ts';
import type { SendActions } from '../pieces/TranscriptInteractions.tsx';
import {
  NotDeliveredNotice,
  WaitingNotice,
  SendingIndicator,
  SentWhileOfflineNotice,
} from './deliveryNotices.tsx';
import { FailedSendActions } from './FailedSendActions.tsx';
import { UploadProgress } from './UploadProgress.tsx';

export interface RowDeliveryNoticeProps {
  /** Null once the message has arrived. */
  sendState: RowSendState | null;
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
  const { sendState, sendActions, onAfterAction } = props;
  if (sendState?.kind === 'waiting')
    return (
      <WaitingNotice isCancelled={sendState.isUnwanted} onCancel={cancellerOf(sendState.nonce, props)} />
    );
  if (sendActions && (sendState?.kind === 'failed' || sendState?.kind === 'undelivered')) {
    const { kind, nonce } = sendState;
    const run = (action: 'resendFailed' | 'deleteFailed') => () => {
      sendActions[action](nonce);
      onAfterAction?.();
    };
    const onResend = kind === 'undelivered' && sendState.isResendWithheld ? undefined : run('resendFailed');
    return <FailedSendActions {...{ kind, nonce, onResend }} onDelete={run('deleteFailed')} />;
  }
  if (sendState?.kind === 'undelivered') return <NotDeliveredNotice />;
  const composedAtMs = sendState?.kind === 'part' ? undefined : sendState?.sentWhileOfflineAtMs;
  return <SentWhileOfflineNotice composedAtMs={composedAtMs} />;
}

/** Under a message of the user's that hasn't arrived. */
export const RowDeliveryFooter = memo(function RowDeliveryFooter({
  isTransportDown,
  ...props
}: RowDeliveryNoticeProps & { isTransportDown: boolean }) {
  const { sendState } = props;
  return (
    <>
      <RowDeliveryNotice {...props} />
      {sendState?.kind === 'under-way' && (
        <UploadProgress
          nonce={sendState.nonce}
          onCancel={cancellerOf(sendState.nonce, props)}
          otherwise={
            sendState.sendingSinceMs !== undefined &&
            !isTransportDown && <SendingIndicator key={sendState.nonce} sinceMs={sendState.sendingSinceMs} />
          }
        />
      )}
    </>
  );
});
