import { type RefObject, useCallback, useState } from 'react';
import { useSidebarLayout } from '../../client/ui-state/useUiState.ts';
import { useClient } from '../../client/useClient.tsx';
import { createSidebarToggle } from './sidebarToggle.ts';

export function useSidebarToggle({
  shellRef,
  isInfoPaneOpen,
}: {
  shellRef: RefObject<HTMLElement | null>;
  isInfoPaneOpen: boolean;
}): () => void {
  const { desktop, desktopWindow, uiState, clock } = useClient();
  const { tier, expandedWidth, isCollapsed, setLayout, toggleSoloRail } = useSidebarLayout();
  const [toggle] = useState(() =>
    createSidebarToggle({
      resizeWidthBy: desktopWindow.resizeWidthBy,
      canResize: !desktop.initialEnvironment.isWaylandClient,
      clock,
    }),
  );
  return useCallback(() => {
    if (!shellRef.current) return;
    if (tier === 'solo') return toggleSoloRail();
    const paneWidth = isInfoPaneOpen ? uiState.infoPaneLayout.get().width : 0;
    void toggle({ layout: { expandedWidth, isCollapsed }, windowWidth: innerWidth, paneWidth, setLayout });
  }, [
    shellRef,
    tier,
    toggleSoloRail,
    isInfoPaneOpen,
    uiState,
    toggle,
    expandedWidth,
    isCollapsed,
    setLayout,
  ]);
}
