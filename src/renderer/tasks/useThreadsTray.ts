import { useState } from 'react';
import { structuralEquals } from '../../foundation/resources/structuralEquals.ts';
import { useClient } from '../client/useClient.tsx';
import { arrangeThreads, placeThreads } from './threadTray.ts';
import type { MarkedThread } from './useThreads.ts';

/** Threads are placed once for each showing. While the tray is held, no row comes or changes its place. */
export function useThreadsTray(agentId: string, threads: readonly MarkedThread[], isHeld: boolean) {
  const { agentTasks, clock } = useClient();
  const [placement] = useState(() =>
    placeThreads(threads, (taskId) => agentTasks.lastOpenedAtMs({ agentId, taskId }), clock.now()),
  );
  const arranged = arrangeThreads(threads, placement);
  const [shown, setShown] = useState(arranged);
  if (!isHeld && !structuralEquals(shown, arranged)) setShown(arranged);
  const threadsOf = (ids: string[]) => ids.flatMap((id) => threads.find(({ task }) => task.id === id) ?? []);
  return { active: threadsOf(shown.active), overflow: threadsOf(shown.overflow) };
}
