import { useState } from 'react';
import { structuralEquals } from '../../../foundation/resources/structuralEquals.ts';
import { useStoreSelector } from '../../platform/stores/useStoreSelector.ts';
import { useMainSessionId } from '../selection/useViewedSessionId.ts';
import { useClient } from '../useClient.tsx';
import { arrangeThreads, placeThreads, type ThreadTrayFacts } from './threadTray.ts';

/**
 * Threads are placed once for each showing, and again when the conversation and, by `areKnown`, the threads themselves
 * have loaded. While the tray is held, no row comes or changes its place.
 */
export function useThreadsTray<Thread>(
  agentId: string,
  threads: readonly Thread[],
  factsOf: (thread: Thread) => ThreadTrayFacts,
  isHeld: boolean,
  areKnown = true,
): { active: Thread[]; overflow: Thread[] } {
  const { agentTasks, clock, transcript } = useClient();
  const conversation = transcript.conversationFor(agentId, { sessionId: useMainSessionId(agentId) });
  const isSettled = useStoreSelector(conversation, ({ loadState }) => loadState !== 'loading') && areKnown;
  const facts = threads.map(factsOf);
  const place = () => ({
    isSettled,
    placement: placeThreads(
      facts,
      conversation.get().entries,
      (taskId) => agentTasks.lastOpenedAtMs({ agentId, taskId }),
      clock.now(),
    ),
  });
  const [placed, setPlaced] = useState(place);
  if (!isHeld && isSettled && !placed.isSettled) setPlaced(place());
  const arranged = arrangeThreads(facts, placed.placement);
  const [shown, setShown] = useState(arranged);
  if (!isHeld && !structuralEquals(shown, arranged)) setShown(arranged);
  const threadsOf = (ids: string[]) =>
    ids.flatMap((id) => threads.filter((_, index) => facts[index]?.id === id));
  return { active: threadsOf(shown.active), overflow: threadsOf(shown.overflow) };
}
