import type { ReactNode } from 'react';
import { AgentAvatar } from '../../../avatars/AgentAvatar.tsx';
import { avatarPx } from '../../../platform/app-kit/avatar/sizes.ts';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { Icon } from '../../../platform/ui-kit/icon/Icon.tsx';
import { CloudAgentMark } from '../../entry-views/system-events/CloudAgentPeer.tsx';
import type { Exchange } from '../../exchange/exchangeEntries.ts';
import { text } from '../messages.ts';
import { useSteadyAgent, type ViewedChat } from '../useSteadyAgent.ts';

export interface ExchangeHeadingProps {
  chat: ViewedChat;
  exchange: Exchange;
  headingId: string;
  isDeparting: boolean;
  onDeparted: () => void;
}

export function ExchangeHeading({
  chat,
  exchange,
  headingId,
  isDeparting,
  onDeparted,
}: ExchangeHeadingProps) {
  const say = useTranslate();
  const peer = useSteadyAgent(exchange.peerId);
  return (
    <h2
      id={headingId}
      className="tamb-chat-header__exchange"
      aria-label={say(text.exchangeBetween, { name: chat.name, peer: exchange.peerName })}
      data-departing={isDeparting || undefined}
    >
      <Party name={chat.name} avatar={<AgentAvatar agent={chat.agent} size="md" />} />
      <span
        onAnimationEnd={({ target, currentTarget }) =>
          isDeparting && target === currentTarget && onDeparted()
        }
      >
        <Icon className="tamb-chat-header__exchange-arrow" name="arrow-swap" size="sm" color="tertiary" />
        <Party
          name={exchange.peerName}
          avatar={
            exchange.isWithCloudAgent ? (
              <CloudAgentMark sizePx={avatarPx('md')} />
            ) : (
              <AgentAvatar agent={peer} size="md" />
            )
          }
        />
      </span>
    </h2>
  );
}

const Party = ({ avatar, name }: { avatar: ReactNode; name: string }) => (
  <span className="tamb-chat-header__identity">
    <span>{avatar}</span>
    <span>{name}</span>
  </span>
);
