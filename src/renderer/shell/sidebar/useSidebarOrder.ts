import { createContext, useEffect, useMemo, useState, useSyncExternalStore } from 'react';
import { taskOfSession } from '../../../foundation/model/bots/sessionIds.ts';
import { sidebarOrderOf } from '../../client/roster/sidebarOrder.ts';
import { useClient } from '../../client/useClient.tsx';
import { createAgentSwitcher } from './agentSwitcher.ts';
import { nextSidebarRow } from './rowOrder.ts';
import { useSidebarSections } from './sections/useSidebarSections.ts';
import { rowOfNumber } from './shownNumbers.ts';

export interface SidebarWalk {
  step(direction: 1 | -1): void;
  selectAt(index: number): void;
}

/** The Bot that letting go of Control would select. */
export const CycleCursorContext = createContext<string | null>(null);

/** The ways through the sidebar's rows by keyboard. They work while the sidebar is hidden, too. */
export function useSidebarOrder(onSelectAgent: (agentId: string) => void) {
  const { roster, uiState, selection, desktop, agentTasks } = useClient();
  const { sections } = useSidebarSections();
  const isPopout = desktop.popoutAgentId !== null;

  const inputs = useMemo(() => {
    function readPlace() {
      const currentAgentId = selection.readCurrentAgentId();
      const isUnreadOnly = uiState.isSidebarUnreadOnly.get();
      const agents = (isPopout ? [] : roster.snapshots.get().agents.rows).filter(
        (row) =>
          !row.isHiddenFromSidebar &&
          (!isUnreadOnly || row.hasUnread || row.awaitingUserResponse || row.id === currentAgentId),
      );
      const pinnedIds = uiState.pinnedAgents.get();
      return {
        currentAgentId,
        pinnedIds,
        sidebarOrder: sidebarOrderOf({ agents, pinnedIds, sections: sections ?? [] }),
      };
    }
    return { readPlace, onSelectAgent };
  }, [roster, uiState, selection, sections, isPopout, onSelectAgent]);

  const [switcher] = useState(() => createAgentSwitcher(inputs));
  useEffect(() => switcher.acceptInputs(inputs), [switcher, inputs]);
  const cycleCursorAgentId = useSyncExternalStore(switcher.subscribe, switcher.getCursorAgentId);

  const walk = useMemo<SidebarWalk>(
    () => ({
      step(direction) {
        const { currentAgentId: agentId, ...order } = inputs.readPlace();
        const taskId = taskOfSession(selection.readCurrentSessionId());
        const current = agentId === null ? null : { agentId, taskId };
        const shown = agentTasks.sidebarThreadRowSnapshots.get();
        const threadRows = new Map([...shown].map(([id, { taskIds }]) => [id, taskIds]));
        const next = nextSidebarRow({ ...order, threadRows, current, direction });
        if (!next) return;
        if (next.taskId !== null)
          return agentTasks.openThread({ agentId: next.agentId, taskId: next.taskId });
        if (next.agentId === agentId) agentTasks.closeThread(agentId);
        inputs.onSelectAgent(next.agentId);
      },
      selectAt(index) {
        const agentId = rowOfNumber(index, inputs.readPlace().sidebarOrder);
        if (agentId !== undefined && roster.agentNow(agentId)) inputs.onSelectAgent(agentId);
      },
    }),
    [inputs, roster, selection, agentTasks],
  );
  return { cycleCursorAgentId, walk: isPopout ? null : walk };
}
