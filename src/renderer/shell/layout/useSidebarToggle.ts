import { type RefObject, useCallback, useState } from 'react';
import type { SidebarLayout } from '../../client/ui-state/sidebarMode.ts';
import { useSidebarLayout } from '../../client/ui-state/useUiState.ts';
import { useClient } from '../../client/useClient.tsx';
import type { ToggledFrom } from './shellFrame.ts';
import { createSidebarToggle, isAbout } from './sidebarToggle.ts';

const whenWidthIs = (width: number, signal: AbortSignal) =>
  new Promise<void>((resolve) => {
    const check = () => isAbout(innerWidth, width) && resolve();
    addEventListener('resize', check, { signal });
    check();
  });

export function useSidebarToggle({
  shellRef,
  isInfoPaneOpen,
}: {
  shellRef: RefObject<HTMLElement | null>;
  isInfoPaneOpen: boolean;
}): (from: ToggledFrom) => void {
  const { desktop, desktopWindow, uiState, clock, reports } = useClient();
  const { tier, mode, expandedWidth, isCollapsed, setLayout, toggleSoloRail } = useSidebarLayout();
  const [toggle] = useState(() =>
    createSidebarToggle({
      resizeWidthBy: desktopWindow.resizeWidthBy,
      whenWidthIs,
      canResize: !desktop.initialEnvironment.isWaylandClient,
      clock,
    }),
  );
  return useCallback(
    (entrypoint) => {
      if (!shellRef.current) return;
      const tell = (action: 'collapsed' | 'expanded') => reports.reportSidebarAction({ action, entrypoint });
      if (tier === 'solo') {
        tell(mode === 'hidden' ? 'expanded' : 'collapsed');
        return toggleSoloRail();
      }
      void toggle({
        layout: { expandedWidth, isCollapsed },
        windowWidth: innerWidth,
        paneWidth: isInfoPaneOpen ? uiState.infoPaneLayout.get().width : 0,
        setLayout(layout: SidebarLayout) {
          setLayout(layout);
          tell(layout.isCollapsed ? 'collapsed' : 'expanded');
        },
      });
    },
    [
      shellRef,
      reports,
      tier,
      mode,
      toggleSoloRail,
      isInfoPaneOpen,
      uiState,
      toggle,
      expandedWidth,
      isCollapsed,
      setLayout,
    ],
  );
}
