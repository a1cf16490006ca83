import { type ReactNode, useId } from 'react';
import { ConnectorCard, ConnectorCardMedia } from '../../connectors/card/ConnectorCard.tsx';
import { ConnectorIcon } from '../../connectors/card/ConnectorIcon.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { Button } from '../../platform/ui-kit/buttons/Button.tsx';
import { StatusBadge } from '../../platform/ui-kit/status/StatusBadge.tsx';
import { text } from './messages.ts';

interface SlackConnectorRowProps {
  detail: ReactNode;
  status: 'connected' | 'reconnect' | 'checking' | 'offered';
  onConnect?: (() => void) | undefined;
  /** In place of "Connect". */
  connectLabel?: string | undefined;
  onSkip?: () => void;
}

/** Offers Slack to a Bot, among its connectors. */
export function SlackConnectorRow({
  detail,
  status,
  onConnect,
  connectLabel,
  onSkip,
}: SlackConnectorRowProps) {
  const say = useTranslate();
  const connect = (isPending: boolean) => (
    <Button variant="primary" isPending={isPending} onClick={onConnect}>
      {connectLabel ?? say(text.connectShort)}
    </Button>
  );
  return (
    <ConnectorCard
      media={
        <ConnectorCardMedia>
          <ConnectorIcon name="Slack" iconId="slack" size={40} frame="setup" />
        </ConnectorCardMedia>
      }
      name="Slack"
      titleId={useId()}
      provenance="official"
      subtitle={detail}
      isBusy={status === 'checking'}
      trailing={
        <>
          {status === 'reconnect' && <StatusBadge>{say(text.reconnectNeeded)}</StatusBadge>}
          {status === 'checking' && connect(true)}
          {status === 'offered' && onSkip && <Button onClick={onSkip}>{say(text.skip)}</Button>}
          {(status === 'offered' || status === 'reconnect') && onConnect && connect(false)}
        </>
      }
    />
  );
}
