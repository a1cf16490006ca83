import { useState } from 'react';
import { structuralEquals } from '../../foundation/resources/structuralEquals.ts';
import { useMainSessionId } from '../client/selection/useViewedSessionId.ts';
import { useClient } from '../client/useClient.tsx';
import { useStoreSelector } from '../platform/stores/useStoreSelector.ts';
import { arrangeThreads, placeThreads } from './threadTray.ts';
import type { MarkedThread } from './useThreads.ts';

/**
 * Threads are placed once for each showing, and again when the conversation has loaded. While the tray is held, no row
 * comes or changes its place.
 */
export function useThreadsTray(agentId: string, threads: readonly MarkedThread[], isHeld: boolean) {
  const { agentTasks, clock, transcript } = useClient();
  const conversation = transcript.conversationFor(agentId, { sessionId: useMainSessionId(agentId) });
  const isSettled = useStoreSelector(conversation, ({ loadState }) => loadState !== 'loading');
  const place = () => ({
    isSettled,
    placement: placeThreads(
      threads,
      conversation.get().entries,
      (taskId) => agentTasks.lastOpenedAtMs({ agentId, taskId }),
      clock.now(),
    ),
  });
  const [placed, setPlaced] = useState(place);
  if (!isHeld && placed.isSettled !== isSettled) setPlaced(place());
  const arranged = arrangeThreads(threads, placed.placement);
  const [shown, setShown] = useState(arranged);
  if (!isHeld && !structuralEquals(shown, arranged)) setShown(arranged);
  const threadsOf = (ids: string[]) => ids.flatMap((id) => threads.find(({ task }) => task.id === id) ?? []);
  return { active: threadsOf(shown.active), overflow: threadsOf(shown.overflow) };
}
