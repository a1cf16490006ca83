import { type KeyboardEvent, memo, use, useEffect, useId, useMemo, useRef, useState } from 'react';
import { createPortal, flushSync } from 'react-dom';
import { useAgentLabel } from '../../client/selection/useAgentLabel.ts';
import { isShownIn } from '../../client/library/pageStage.ts';
import { useClient } from '../../client/useClient.tsx';
import { KitErrorBoundary } from '../../platform/app-kit/failure/KitErrorBoundary.tsx';
import { lazyModule } from '../../platform/lazyModule.tsx';
import { useStore } from '../../platform/stores/useStoreSelector.ts';
import { ChatDropOverlay } from '../composer/intake/ChatDropOverlay.tsx';
import { focusComposer, quoteInComposer } from '../composer/intake/fillComposer.ts';
import { useFileDrop } from '../composer/intake/useFileDrop.ts';
import { useComposerSends } from '../composer/useComposerSends.ts';
import { TranscriptInteractionsProvider } from '../entry-views/pieces/TranscriptInteractions.tsx';
import { focusRowOnceDrawn } from '../entry-views/shell/rowFocus.ts';
import { AgentExchangePlane } from '../exchange/AgentExchangePlane.tsx';
import { ReadOnlyExchangeNotice } from '../exchange/ReadOnlyExchangeNotice.tsx';
import { useOpenExchange } from '../exchange/useOpenExchange.ts';
import { useLentPart } from '../page-stage/lentPart.ts';
import type { PlaneHandle } from '../plane/planeHandle.ts';
import { ShownTranscriptContext } from '../references/shownTranscript.ts';
import { ChatContentSurface } from '../selection/ChatContentSurface.tsx';
import { BesideThreadContext, useViewedSessionId } from '../../client/selection/useViewedSessionId.ts';
import { useTurnAnnouncements } from './announcements/useTurnAnnouncements.ts';
import { ChatDock } from './ChatDock.tsx';
import './chatScreen.css';
import { ChatHeader, type ChatHeaderProps } from './header/ChatHeader.tsx';
import { useBotTint } from './useBotTint.ts';
import { useJumpRequests } from './jump/usePendingJump.ts';
import { ChatFind } from './conversation/ChatFind.tsx';
import { ChatStage } from './conversation/ChatStage.tsx';
import { TranscriptBoundary } from './conversation/TranscriptBoundary.tsx';
import { useChatInteractions } from './conversation/useChatInteractions.ts';
import { useChatInsets } from './useChatInsets.ts';
import { useFindRequest } from './useFindRequest.ts';
import { useSteadyAgent } from './useSteadyAgent.ts';
import { composerPlaceOf, slotKeyOf } from '../../client/send/drafts/slotKeys.ts';

const PageStage = lazyModule(() => import('../page-stage/PageStage.tsx')).component(
  (module) => module.PageStage,
);

export interface ChatScreenProps extends Pick<ChatHeaderProps, 'Threads' | 'Share'> {
  currentAgentId: string;
}

/**
 * The conversation with one Bot or group. It follows neither entries nor live state, so a streamed word redraws only
 * the stage. Give it no key: it bridges the switch from one chat to the next.
 */
export const ChatScreen = memo(function ChatScreen(props: ChatScreenProps) {
  return (
    // The last chat opens again at each start, so one that can't be drawn must not block the way to the others.
    <KitErrorBoundary boundary="view" resetKey={props.currentAgentId}>
      <Chat {...props} />
    </KitErrorBoundary>
  );
});

function Chat({ currentAgentId: agentId, Threads, Share }: ChatScreenProps) {
  const client = useClient();
  const tint = useBotTint(agentId);
  const agent = useSteadyAgent(agentId);
  const { name } = useAgentLabel(agent);
  const sessionId = useViewedSessionId(agentId);
  const chat = useMemo(() => ({ agent, name, sessionId }), [agent, name, sessionId]);
  const slotKey = slotKeyOf(composerPlaceOf(agentId, sessionId));
  // A thread and the main chat can stand side by side, each with words of its own to quote.
  const surfaceId = useId();
  useTurnAnnouncements(agentId, sessionId);

  const plane = useRef<PlaneHandle>(null);
  const { meter, chatRef, dockRef } = useChatInsets();
  const [exchange, openExchange] = useOpenExchange(agentId, sessionId);
  const [jumpRequest, jumpTo] = useJumpRequests();
  const [isSearching, setSearching] = useState(false);
  const find = useFindRequest(JSON.stringify([agentId, sessionId, exchange?.peerId]), chatRef);
  const sends = useComposerSends({ id: agentId, name, sessionId });
  const interactions = useChatInteractions(chat, { plane, sendActions: sends.actions, jumpTo, openExchange });
  const { isDragOver, dropHandlers } = useFileDrop({ agentId, sessionId, slotKey });

  const { pageStage } = client;
  const isBesideThread = use(BesideThreadContext);
  const openedPage = useStore(pageStage.snapshots);
  const [transcriptPart, dockPart] = [useLentPart(), useLentPart()];
  useEffect(() => pageStage.host({ agentId, isBesideThread }), [pageStage, agentId, isBesideThread]);

  const closeFind = (readAt?: string) => {
    find.close();
    const log = plane.current?.log();
    if (log && readAt !== undefined) focusRowOnceDrawn(log, readAt);
    else if (exchange) log?.focus();
    else focusComposer(client, slotKey);
  };
  const closeExchange = () => {
    // The dock takes no focus while it is inert.
    flushSync(() => openExchange(null));
    focusComposer(client, slotKey);
  };
  const onKeyDown = (event: KeyboardEvent) => {
    if (exchange && event.key === 'Escape' && !event.defaultPrevented) closeExchange();
  };

  return (
    <main
      ref={chatRef}
      role={isBesideThread ? 'region' : undefined}
      className="tamb-chat"
      style={tint}
      aria-label={name}
      onKeyDown={onKeyDown}
      {...dropHandlers}
    >
      <ChatHeader
        key={agentId}
        chat={chat}
        exchange={exchange}
        onFind={find.open}
        Threads={Threads}
        Share={Share}
      />
      <div ref={transcriptPart.home} className="tamb-chat__part" />
      {createPortal(
        <div className="tamb-chat__stage">
          {find.focusNonce > 0 && (
            <ChatFind {...{ chat, exchange, plane }} focusNonce={find.focusNonce} onClose={closeFind} />
          )}
          <ChatContentSurface
            surfaceId={surfaceId}
            canQuote={!exchange}
            chromeInsets={meter}
            readsRoomAttachments={agent.people !== undefined}
            isCompactCloudAgentCards={isBesideThread}
            onAddSelectionToPrompt={(selected) => quoteInComposer(client, slotKey, selected.text)}
          >
            {exchange ? (
              <AgentExchangePlane chat={chat} peerId={exchange.peerId} planeRef={plane} />
            ) : (
              <TranscriptInteractionsProvider interactions={interactions}>
                <TranscriptBoundary chatKey={slotKey}>
                  <ChatStage {...{ chat, jumpRequest, jumpTo }} planeRef={plane} onSearching={setSearching} />
                </TranscriptBoundary>
              </TranscriptInteractionsProvider>
            )}
          </ChatContentSurface>
        </div>,
        transcriptPart.element,
      )}
      <div ref={dockPart.home} className="tamb-chat__part" />
      {createPortal(
        <>
          <ShownTranscriptContext value={interactions}>
            <ChatDock
              {...{ chat, sends, isDragOver, isSearching }}
              inputDockRef={dockRef}
              isReadOnlyExchange={exchange !== null}
            />
          </ShownTranscriptContext>
          {exchange && <ReadOnlyExchangeNotice onClose={closeExchange} />}
        </>,
        dockPart.element,
      )}
      {openedPage && isShownIn(openedPage, { agentId, isBesideThread }) && (
        <PageStage
          opened={openedPage}
          {...{ chat, tint }}
          composer={dockPart}
          transcript={transcriptPart}
          onClose={pageStage.close}
        />
      )}
      {isDragOver && <ChatDropOverlay />}
    </main>
  );
}
