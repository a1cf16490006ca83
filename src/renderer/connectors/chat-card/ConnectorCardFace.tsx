import { type ReactNode, useId } from 'react';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import type { IconReference } from '../../platform/brand-icons/resolver.ts';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import { ConnectorCard, ConnectorCardMedia } from '../card/ConnectorCard.tsx';
import { ConnectorIcon } from '../card/ConnectorIcon.tsx';
import './chatCard.css';
import { text } from './messages.ts';

export interface ConnectorCardFaceProps {
  name: string;
  icon: IconReference;
  provenance?: 'official' | undefined;
  subtitle: ReactNode;
  isConnected?: boolean;
  isBusy?: boolean;
  /** The accounts are still being read. */
  isPending?: boolean;
  accounts?: ReactNode;
  note?: ReactNode;
  /** At the end of the first line, until it is connected. */
  trailing?: ReactNode;
  /** The main one first. */
  actions?: ReactNode;
}

const ICON_PX = 40;

/** What a connector card looks like, from the question to the connection. */
export function ConnectorCardFace({
  name,
  icon,
  provenance,
  subtitle,
  isConnected = false,
  isBusy = false,
  isPending = false,
  accounts,
  note,
  trailing,
  actions,
}: ConnectorCardFaceProps) {
  const say = useTranslate();
  const titleId = useId();
  return (
    <ConnectorCard
      media={
        <ConnectorCardMedia>
          <ConnectorIcon name={name} {...icon} size={ICON_PX} />
        </ConnectorCardMedia>
      }
      {...{ name, titleId, provenance }}
      subtitle={
        <span className="tamb-connector-card__sentence" role="status">
          {subtitle}
        </span>
      }
      isBusy={isBusy || isPending}
      trailing={
        isConnected ? (
          <span className="tamb-connector-card__state">
            <Icon name="check-circle" size="sm" color="green" />
            {say(text.connected)}
          </span>
        ) : (
          trailing
        )
      }
    >
      {(isPending || accounts || note || actions) && (
        <>
          {isPending ? (
            <div className="tamb-connector-card__accounts" aria-hidden>
              <i className="tamb-connector-card__shape" />
              <i className="tamb-connector-card__shape" />
            </div>
          ) : (
            accounts && (
              <div className="tamb-connector-card__accounts" role="group" aria-label={say(text.accounts)}>
                {accounts}
              </div>
            )
          )}
          {note}
          {actions && <div className="tamb-connector-card__actions">{actions}</div>}
        </>
      )}
    </ConnectorCard>
  );
}
