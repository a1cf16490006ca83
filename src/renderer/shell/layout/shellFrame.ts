import { createContext } from 'react';
import { useRequiredContext } from '../../platform/ui-kit/state/requiredContext.ts';
import type { ArgsOf } from '../../../contracts/host/mainEdge.ts';
import type { ShellPanels } from './shellPanels.ts';
import type { SidePanelViews } from './SidePanels.tsx';

/** Where the sidebar was folded or unfolded from, for reports. */
export type ToggledFrom = Extract<
  ArgsOf<'reportSidebarAction'>['entrypoint'],
  'sidebar' | 'rail' | 'command'
>;

/** What the sidebar and the shell's own controls ask of the frame around them. */
export interface ShellFrame {
  toggleSidebar(from: ToggledFrom): void;
  panels: ShellPanels;
  /** A menu offers only the panels that have a view. */
  panelViews: SidePanelViews;
}

export const ShellFrameContext = createContext<ShellFrame | null>(null);

export const useShellFrame = (): ShellFrame => useRequiredContext(ShellFrameContext, 'This control', 'Shell');
