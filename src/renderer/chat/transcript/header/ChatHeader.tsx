import { type ComponentType, memo, use, useId, useState } from 'react';
import { AgentAvatar } from '../../../avatars/AgentAvatar.tsx';
import { useFeatureGate } from '../../../client/experiments/featureGates.ts';
import { useLandingMark } from '../../../client/launcher/useLandingMark.ts';
import { activityRecordOf } from '../../../client/roster/activityText.ts';
import { INFO_PANE_ID, ShellActionsContext } from '../../../client/shellActions.ts';
import { useInfoPaneLayout, useSidebarLayout } from '../../../client/ui-state/useUiState.ts';
import { useClient } from '../../../client/useClient.tsx';
import { IconButton } from '../../../platform/ui-kit/buttons/IconButton.tsx';
import { lazyModule } from '../../../platform/lazyModule.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { prefersReducedMotion } from '../../../platform/motion/reducedMotion.ts';
import { useStoreSelector } from '../../../platform/stores/useStoreSelector.ts';
import { Tooltip } from '../../../platform/ui-kit/floating/Tooltip.tsx';
import { Icon } from '../../../platform/ui-kit/icon/Icon.tsx';
import type { Exchange } from '../../exchange/exchangeEntries.ts';
import { useFeatureViews } from '../../featureViews.ts';
import { BesideThreadContext } from '../../../client/selection/useViewedSessionId.ts';
import { text } from '../messages.ts';
import type { ViewedChat } from '../useSteadyAgent.ts';
import './chatHeader.css';
import { ExchangeHeading } from './ExchangeHeading.tsx';
import { TeamMark } from './TeamMark.tsx';
import { taskOfSession } from '../../../../foundation/model/bots/sessionIds.ts';
import { THREADS_GATE } from '../../../client/activity/threadMarks.ts';

export interface HeaderThreadsProps {
  agentId: string;
  /** Id of the open thread. */
  taskId: string | null;
}

export interface ChatHeaderProps {
  Threads?: ComponentType<HeaderThreadsProps> | undefined;
  Share?: ComponentType<{ agentId: string }> | undefined;
  chat: ViewedChat;
  exchange: Exchange | null;
  onFind: () => void;
}

const CartButton = lazyModule(() => import('../../cards/cart/CartButton.tsx')).component(
  (module) => module.CartButton,
);

export const ChatHeader = memo(function ChatHeader({
  chat,
  exchange,
  onFind,
  Threads,
  Share,
}: ChatHeaderProps) {
  const say = useTranslate();
  const headingId = useId();
  const taskId = taskOfSession(chat.sessionId);
  const hasThreads = (useFeatureGate(THREADS_GATE) && !chat.agent.isGroup) || taskId !== null;
  const hasCarts = useFeatureGate('orvo_bot_shopping_cart');
  const { CallButton } = useFeatureViews();
  // With a thread open beside this chat, the thread's header has the call button.
  const isBesideThread = use(BesideThreadContext);
  // The exchange's heading stays until it has played its exit.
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
      {Threads && hasThreads && !shown && <Threads agentId={chat.agent.id} taskId={taskId} />}
      {hasCarts && <CartButton agentId={chat.agent.id} />}
      {!shown && !isBesideThread && <CallButton agentId={chat.agent.id} name={chat.name} />}
      <Tooltip content={say(text.findInChat)}>
        <IconButton icon="search" rounded size="lg" aria-label={say(text.findInChat)} onClick={onFind} />
      </Tooltip>
      {Share && !shown && !chat.agent.isGroup && (
        <span className="tamb-chat-header__share">
          <Share agentId={chat.agent.id} />
        </span>
      )}
      <PaneToggle chat={chat} />
    </header>
  );
});

/** The props of a button that opens and closes the info pane. Null in a window without one. */
function usePaneToggle(agentId: string) {
  const openPane = use(ShellActionsContext)?.openPane;
  const { isOpen, setOpen } = useInfoPaneLayout();
  if (!openPane) return null;
  return {
    'aria-expanded': isOpen,
    'aria-controls': isOpen ? INFO_PANE_ID : undefined,
    'data-toggles': INFO_PANE_ID,
    onClick: () => (isOpen ? setOpen(false) : openPane({ agentId })),
  };
}

function PaneToggle({ chat: { agent, name } }: { chat: ViewedChat }) {
  const label = useTranslate()(text.details, { name });
  const toggle = usePaneToggle(agent.id);
  // The thread's header has this button, since it lies next to the pane.
  const isBesideThread = use(BesideThreadContext);
  return (
    toggle &&
    !isBesideThread && (
      <Tooltip content={label}>
        <IconButton icon="layout-sidebar-right" rounded size="lg" aria-label={label} {...toggle} />
      </Tooltip>
    )
  );
}

function Identity({ chat: { agent, name }, headingId }: { chat: ViewedChat; headingId: string }) {
  const say = useTranslate();
  const toggle = usePaneToggle(agent.id);
  const isComputerActive = useStoreSelector(useClient().displayedRoster, ({ agentsById }) => {
    const { isRunning, currentActivity } = agentsById.get(agent.id) ?? {};
    return (
      isRunning === true && !!currentActivity && activityRecordOf(currentActivity).textKind === 'computer'
    );
  });
  const landingMark = useLandingMark(agent.id);
  const isSidebarHidden = useSidebarLayout().mode === 'hidden';
  const party = (
    <>
      <span aria-hidden {...(isSidebarHidden && landingMark)}>
        <AgentAvatar agent={agent} size="md" isStatic={false} />
      </span>
      <span>{name}</span>
      {isComputerActive && <Icon name="device-desktop" size="sm" aria-hidden />}
    </>
  );
  return (
    <h1 id={headingId} aria-label={name}>
      {toggle ? (
        <Tooltip content={say(text.usingComputer, { name })} disabled={!isComputerActive}>
          <button
            type="button"
            className="tamb-chat-header__identity"
            data-computer-active={isComputerActive || undefined}
            aria-description={say(text.details, { name })}
            {...toggle}
          >
            {party}
          </button>
        </Tooltip>
      ) : (
        <span className="tamb-chat-header__identity">{party}</span>
      )}
      <TeamMark agentId={agent.id} />
    </h1>
  );
}
