import { type Ref, use } from 'react';
import { VoiceCallPhases } from '../../client/speech/calls/callPhases.ts';
import { useClient } from '../../client/useClient.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { useStoreSelector } from '../../platform/stores/useStoreSelector.ts';
import { ComposerContainer } from '../composer/ComposerContainer.tsx';
import { focusComposer } from '../composer/intake/fillComposer.ts';
import { SendRefusalNotice } from '../composer/SendRefusalNotice.tsx';
import type { ComposerSends } from '../composer/useComposerSends.ts';
import { useFeatureViews } from '../featureViews.ts';
import { ChatTrays } from '../trays/ChatTrays.tsx';
import { useHasUsageWarning } from '../trays/useHasUsageWarning.ts';
import { BesideThreadContext } from '../../client/selection/useViewedSessionId.ts';
import { ChatInputDock } from './ChatInputDock.tsx';
import { text } from './messages.ts';
import { ConnectionNotice } from './states/ConnectionNotice.tsx';
import { useIsThreadMissing } from './states/useIsThreadMissing.ts';
import type { ViewedChat } from './useSteadyAgent.ts';
import { composerPlaceOf, slotKeyOf } from '../../client/send/drafts/slotKeys.ts';

export interface ChatDockProps {
  chat: ViewedChat;
  sends: ComposerSends;
  inputDockRef: Ref<HTMLElement>;
  isReadOnlyExchange: boolean;
  isDragOver: boolean;
  /** Whether older messages are being searched for the one that the user has asked for. */
  isSearching: boolean;
}

/** The composer, and above it what the user has to know before writing on. */
export function ChatDock({ chat, sends, isDragOver, isSearching, ...dock }: ChatDockProps) {
  const say = useTranslate();
  const client = useClient();
  const { agent, name, sessionId } = chat;
  const { actions } = sends;
  const place = composerPlaceOf(agent.id, sessionId);
  const { CallPopover, CreditsNotice, UsageWarning } = useFeatureViews();
  const isWarned = useHasUsageWarning(agent.id, sessionId);
  const hasCreditsNews = useStoreSelector(client.unifiedBilling.notice, (notice) => notice !== null);
  const isBesideThread = use(BesideThreadContext);
  const hasCall = useStoreSelector(client.voiceCalls.snapshots, (call) =>
    VoiceCallPhases.shouldShowPopover(call, agent.id),
  );
  const hasEndedCall = useStoreSelector(
    client.voiceCalls.feedback.ended,
    (ended) => ended?.agentId === agent.id,
  );
  const focusPrompt = () => focusComposer(client, slotKeyOf(place));
  if (useIsThreadMissing(chat)) return <ChatInputDock {...dock}>{null}</ChatInputDock>;
  return (
    <ChatInputDock {...dock}>
      <div className="tamb-input-notices">
        {hasCreditsNews && !isBesideThread && <CreditsNotice onGone={focusPrompt} />}
        {isWarned && !isBesideThread && <UsageWarning onGone={focusPrompt} />}
        <ChatTrays
          agentId={agent.id}
          sessionId={sessionId}
          onSend={actions.sendPrompt}
          focusPrompt={focusPrompt}
        />
        <ConnectionNotice {...{ chat, isSearching }} />
        <SendRefusalNotice sends={sends} title={say(text.refused, { name })} />
      </div>
      {(hasCall || hasEndedCall) && !isBesideThread && <CallPopover focusPrompt={focusPrompt} />}
      <ComposerContainer
        {...place}
        agentName={name}
        isActive={!dock.isReadOnlyExchange}
        isDragOver={isDragOver}
        onSend={actions.sendPrompt}
      />
    </ChatInputDock>
  );
}
