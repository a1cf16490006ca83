import { createContext, use, useCallback, useMemo } from 'react';
import type { AgentPaneTab } from '../../../foundation/model/bots/agentPane.ts';
import { useStore, useStoreSelector } from '../../platform/stores/useStoreSelector.ts';
import { useClient } from '../useClient.tsx';
import { layoutInTier, type SidebarLayout, sidebarModeOf, type SidebarTier } from './sidebarMode.ts';

/** Given by the app's root. Null is the plain sidebar. */
export const SidebarTierContext = createContext<SidebarTier | null>(null);

export function useSidebarLayout() {
  const { uiState } = useClient();
  const tier = use(SidebarTierContext);
  const stored = useStore(uiState.sidebarLayout);
  const mode = sidebarModeOf(tier, stored, useStore(uiState.easySidebarChoice));

  const setLayout = useCallback(
    (requested: SidebarLayout) => {
      if (tier === null) return uiState.setSidebarLayout(requested);
      const { layout, choice } = layoutInTier(tier, uiState.sidebarLayout.get(), requested);
      uiState.setSidebarLayout(layout);
      if (choice) uiState.setEasySidebarChoice(choice);
    },
    [uiState, tier],
  );
  const toggleSoloRail = useCallback(() => {
    if (tier === 'solo') uiState.setEasySidebarChoice({ tier, mode: mode === 'hidden' ? 'rail' : 'hidden' });
  }, [uiState, tier, mode]);

  const { expandedWidth } = stored;
  return useMemo(
    () => ({ expandedWidth, isCollapsed: mode !== 'expanded', tier, mode, setLayout, toggleSoloRail }),
    [expandedWidth, tier, mode, setLayout, toggleSoloRail],
  );
}

export function useInfoPaneLayout() {
  const { infoPaneLayout, setInfoPaneOpen, revealInfoPane, setInfoPaneWidth } = useClient().uiState;
  const layout = useStoreSelector(infoPaneLayout, ({ isOpen, width }) => ({ isOpen, width }));
  return { ...layout, setOpen: setInfoPaneOpen, reveal: revealInfoPane, setWidth: setInfoPaneWidth };
}

export function useInfoPaneTab(agentId: string) {
  const { uiState } = useClient();
  const agentTab = useStoreSelector(uiState.infoPaneTabs, (tabs) => tabs.get(agentId) ?? null);
  const overviewTab = useStore(uiState.infoPaneOverviewTab);
  const setTab = useCallback((tab: AgentPaneTab) => uiState.setInfoPaneTab(agentId, tab), [uiState, agentId]);
  return { tab: agentTab ?? overviewTab, agentTab, setTab };
}

/** Whether all of a Bot's coding agents are listed. */
export function useCodingExpanded(agentId: string) {
  const { uiState } = useClient();
  const isExpanded = useStoreSelector(uiState.codingExpandedAgentIds, (ids) => ids.has(agentId));
  const setExpanded = useCallback(
    (next: boolean) => uiState.setCodingExpanded(agentId, next),
    [uiState, agentId],
  );
  return { isExpanded, setExpanded };
}

/** `entrypoint`: how the user pins, for reports. */
export function usePinnedAgents(entrypoint: 'menu' | 'drag') {
  const { uiState, reports } = useClient();
  return {
    pinnedIds: useStore(uiState.pinnedAgents),
    setPinned(agentId: string, isPinned: boolean) {
      uiState.setPinnedAgent(agentId, isPinned);
      reports.reportSidebarAction({ action: isPinned ? 'bot_pinned' : 'bot_unpinned', entrypoint });
    },
    reorderPins: uiState.reorderPinnedAgents,
  };
}
