import { memo, use, useId, useState } from 'react';
import { AgentAvatar } from '../../../avatars/AgentAvatar.tsx';
import { ShellActionsContext } from '../../../client/shellActions.ts';
import { KitIconButton } from '../../../platform/app-kit/buttons/buttons.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { prefersReducedMotion } from '../../../platform/motion/reducedMotion.ts';
import { Tooltip } from '../../../platform/ui-kit/floating/Tooltip.tsx';
import type { Exchange } from '../../exchange/exchangeEntries.ts';
import { text } from '../messages.ts';
import type { ViewedChat } from '../useSteadyAgent.ts';
import './chatHeader.css';
import { ExchangeHeading } from './ExchangeHeading.tsx';

export interface ChatHeaderProps {
  chat: ViewedChat;
  exchange: Exchange | null;
  onFind: () => void;
}

export const ChatHeader = memo(function ChatHeader({ chat, exchange, onFind }: ChatHeaderProps) {
  const say = useTranslate();
  const headingId = useId();
  // The other party stays until it has played its exit.
  const [shown, setShown] = useState(exchange);
  if (shown !== exchange && (exchange || prefersReducedMotion())) setShown(exchange);
  return (
    <header className="tamb-chat-header" role="group" aria-labelledby={headingId}>
      {shown ? (
        <ExchangeHeading
          {...{ chat, headingId }}
          exchange={shown}
          isDeparting={exchange === null}
          onDeparted={() => setShown(null)}
        />
      ) : (
        <Identity {...{ chat, headingId }} />
      )}
      <Tooltip content={say(text.findInChat)}>
        <KitIconButton
          icon="search"
          shape="circle"
          size="lg"
          aria-label={say(text.findInChat)}
          onClick={onFind}
        />
      </Tooltip>
    </header>
  );
});

// LATER(info-pane): `aria-controls` and `aria-expanded`. LATER(computer): `data-computer-active`, with its tooltip.
function Identity({ chat: { agent, name }, headingId }: { chat: ViewedChat; headingId: string }) {
  const say = useTranslate();
  const shell = use(ShellActionsContext);
  const party = (
    <>
      <span aria-hidden>
        <AgentAvatar agent={agent} size="md" isStatic={false} />
      </span>
      <span>{name}</span>
    </>
  );
  return (
    <h1 id={headingId}>
      {shell?.openPane ? (
        <button
          type="button"
          className="tamb-chat-header__identity"
          aria-description={say(text.details, { name })}
          onClick={() => shell.openPane?.({ agentId: agent.id })}
        >
          {party}
        </button>
      ) : (
        <span className="tamb-chat-header__identity">{party}</span>
      )}
    </h1>
  );
}
