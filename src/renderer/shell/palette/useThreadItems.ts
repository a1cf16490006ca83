import { useMemo } from 'react';
import { useClient } from '../../client/useClient.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { useStore } from '../../platform/stores/useStoreSelector.ts';
import { text as threadText } from '../../tasks/messages.ts';
import type { PaletteItem } from './paletteItem.ts';
import { FIRST_THREADS } from './sectionLimits.ts';
import { orderPaletteThreads } from './threadOrder.ts';

/** The threads that the window knows of; it asks for none. */
export function useThreadItems(isFiltered: boolean): PaletteItem[] {
  const say = useTranslate();
  const { agentTasks, roster } = useClient();
  const tasksByAgent = useStore(agentTasks.tasksByAgent);
  return useMemo(() => {
    const { pinned, recent } = orderPaletteThreads(tasksByAgent);
    return [...pinned, ...recent]
      .filter(({ agentId }) => roster.agentNow(agentId))
      .slice(0, isFiltered ? undefined : FIRST_THREADS)
      .map(({ agentId, task }) => ({
        kind: 'thread',
        agentId,
        task: { ...task, name: task.name || say(threadText.thread) },
      }));
  }, [tasksByAgent, roster, isFiltered, say]);
}
