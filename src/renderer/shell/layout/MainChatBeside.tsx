import { type ComponentProps, useEffect, useState } from 'react';
import { clamp } from '../../../foundation/clamp.ts';
import { ChatScreen } from '../../chat/transcript/ChatScreen.tsx';
import { whileSeen } from '../../client/presence/whileSeen.ts';
import { BesideThreadContext } from '../../client/selection/useViewedSessionId.ts';
import { LEAST_CHAT_WIDTH, LEAST_THREAD_WIDTH } from '../../client/ui-state/columnWidths.ts';
import { useClient } from '../../client/useClient.tsx';
import { reportOutcome } from '../../platform/errorReports.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { useStore, useStoreSelector } from '../../platform/stores/useStoreSelector.ts';
import { text } from '../messages.ts';
import { PaneResizeHandle } from './PaneResizeHandle.tsx';
import './mainChatBeside.css';

/** A Bot's main chat, before its open thread. It leaves the thread as much of `room` as the user has given it. */
export function MainChatBeside({ room, ...screen }: ComponentProps<typeof ChatScreen> & { room: number }) {
  const say = useTranslate();
  const { uiState, isMainChatBeside } = useClient();
  useEffect(() => {
    isMainChatBeside.set(true);
    return () => isMainChatBeside.set(false);
  }, [isMainChatBeside]);
  useReadWhileSeen(screen.currentAgentId);
  const stored = useStore(uiState.threadSideBySideWidth);
  // Stored when the drag ends.
  const [dragged, setDragged] = useState<number | null>(null);
  const mostWidth = room - LEAST_CHAT_WIDTH;
  const width = clamp(dragged ?? stored ?? room / 2, LEAST_THREAD_WIDTH, mostWidth);
  const endResize = () => {
    if (dragged !== null) uiState.setThreadSideBySideWidth(width);
    setDragged(null);
  };
  return (
    <div className="tamb-main-chat-beside" data-beside-thread style={{ width: room - width }}>
      <BesideThreadContext value>
        <ChatScreen {...screen} />
      </BesideThreadContext>
      <PaneResizeHandle
        {...{ width, mostWidth }}
        label={say(text.resizeThread)}
        leastWidth={LEAST_THREAD_WIDTH}
        onResize={setDragged}
        onResizeEnd={endResize}
      />
    </div>
  );
}

/** The backend is told that the thread is looked at, which says nothing of its main chat. */
function useReadWhileSeen(agentId: string): void {
  const client = useClient();
  const { roster } = client;
  const newestEntryId = useStoreSelector(
    roster.snapshots,
    ({ agentsById }) => agentsById.get(agentId)?.newestEntryId,
  );
  useEffect(
    () =>
      whileSeen(client, () => {
        if (roster.agentNow(agentId)?.hasUnread)
          reportOutcome('main-chat-beside', roster.setAgentUnread(agentId, false));
      }),
    [client, roster, agentId, newestEntryId],
  );
}
