import { AgentAvatar } from '../../../avatars/AgentAvatar.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { Icon } from '../../../platform/ui-kit/icon/Icon.tsx';
import type { Exchange } from '../../exchange/exchangeEntries.ts';
import { text } from '../messages.ts';
import { type SteadyAgent, useSteadyAgent, type ViewedChat } from '../useSteadyAgent.ts';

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
      <Party agent={chat.agent} name={chat.name} />
      <span
        onAnimationEnd={({ target, currentTarget }) =>
          isDeparting && target === currentTarget && onDeparted()
        }
      >
        <Icon className="tamb-chat-header__exchange-arrow" name="arrow-swap" size="sm" color="tertiary" />
        <Party agent={peer} name={exchange.peerName} />
      </span>
    </h2>
  );
}

const Party = ({ agent, name }: { agent: SteadyAgent; name: string }) => (
  <span className="tamb-chat-header__identity">
    <span>
      <AgentAvatar agent={agent} size="md" />
    </span>
    <span>{name}</span>
  </span>
);
