import { useRowDecision } from '../../../platform/app-kit/buttons/useRowDecision.ts';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { Icon } from '../../../platform/ui-kit/icon/Icon.tsx';
import './delivery.css';
import { text } from './messages.ts';

export interface FailedSendActionsProps {
  /** `undelivered`: it may still arrive. */
  kind: 'failed' | 'undelivered';
  nonce: string;
  onResend?: (nonce: string) => void;
  onDelete: (nonce: string) => void;
}

export function FailedSendActions({ kind, nonce, onResend, onDelete }: FailedSendActionsProps) {
  const say = useTranslate();
  const hasFailed = kind === 'failed';
  // Another message may come under the pointer, and deleting that one would lose its text.
  const deletion = useRowDecision(nonce, () => onDelete(nonce));
  return (
    <div
      className="tamb-failed-send-actions"
      role="group"
      aria-label={say(hasFailed ? text.failedActions : text.messageActions)}
      data-kind={kind}
      data-find-skip=""
    >
      <span role="status">
        <Icon name={hasFailed ? 'exclamation-circle' : 'clock'} size={12} />
        {say(hasFailed ? text.failedToSend : text.notDelivered)}
      </span>
      {onResend && (
        <button type="button" onClick={() => onResend(nonce)}>
          {say(text.resend)}
        </button>
      )}
      <button {...deletion} type="button">
        {say(text.delete)}
      </button>
    </div>
  );
}
