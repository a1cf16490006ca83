import type { EntrySendState } from '../../../client/transcript/optimisticSends.ts';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { text } from '../../messages.ts';
import { FailedSendActions } from './FailedSendActions.tsx';

export interface SendActions {
  resendFailed: (nonce: string) => void;
  deleteFailed: (nonce: string) => void;
}

export interface RowDeliveryFooterProps {
  sendState: EntrySendState | undefined;
  agentName: string;
  sendActions: SendActions;
}

/** Under a message of the user's that hasn't arrived. */
export function RowDeliveryFooter({ sendState, agentName, sendActions }: RowDeliveryFooterProps) {
  const say = useTranslate();
  if (!sendState?.isActionOwner) return null;
  const { kind, nonce, isUndelivered } = sendState;
  if (kind === 'failed' || isUndelivered)
    return (
      <FailedSendActions
        kind={kind === 'failed' ? 'failed' : 'undelivered'}
        nonce={nonce}
        onResend={sendActions.resendFailed}
        onDelete={sendActions.deleteFailed}
      />
    );
  if (kind !== 'queued') return null;
  return (
    <p className="tamb-failed-send-actions" role="status">
      {say(text.waitsToBeSent, { name: agentName })}
    </p>
  );
}
