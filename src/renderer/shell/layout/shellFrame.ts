import { createContext } from 'react';
import { useRequiredContext } from '../../platform/ui-kit/state/requiredContext.ts';
import type { ShellPanels } from './shellPanels.ts';
import type { SidePanelViews } from './SidePanels.tsx';

/** What the sidebar and the shell's own controls ask of the frame around them. */
export interface ShellFrame {
  toggleSidebar(): void;
  panels: ShellPanels;
  /** A menu offers only the panels that have a view. */
  panelViews: SidePanelViews;
}

export const ShellFrameContext = createContext<ShellFrame | null>(null);

export const useShellFrame = (): ShellFrame => useRequiredContext(ShellFrameContext, 'This control', 'Shell');
