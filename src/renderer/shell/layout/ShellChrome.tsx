import { isSidebarShownCollapsed } from '../../client/ui-state/sidebarMode.ts';
import { useSidebarLayout } from '../../client/ui-state/useUiState.ts';
import { useClient } from '../../client/useClient.tsx';
import { StartingStatus } from '../app-view/StartingPage.tsx';
import { ShellRoot } from './ShellRoot.tsx';

/** The shell's frame, until its content is there. */
export function ShellChrome() {
  const layout = useSidebarLayout();
  const isPopout = useClient().desktop.popoutAgentId !== null;
  const hasSidebar = !isPopout && layout.mode !== 'hidden';
  const width = isSidebarShownCollapsed(layout, innerWidth)
    ? 'var(--tamb-sidebar-rail-width)'
    : layout.expandedWidth;
  return (
    <ShellRoot
      isLoading
      sidebar={hasSidebar ? <div className="tamb-shell__blank-sidebar" style={{ width }} /> : null}
    >
      <StartingStatus />
    </ShellRoot>
  );
}
