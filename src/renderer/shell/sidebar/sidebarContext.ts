import { createContext } from 'react';
import type { CellView } from '../../../foundation/resources/cell.ts';
import { useStoreSelector } from '../../platform/stores/useStoreSelector.ts';
import { useRequiredContext } from '../../platform/ui-kit/state/requiredContext.ts';
import type { SidebarRows } from './previewPace.ts';
import type { BotActions } from './actions/botActions.ts';
import type { SectionActions } from './actions/sectionActions.ts';
import type { SidebarInteraction, SidebarState } from './sidebarState.ts';

export interface SidebarParts {
  rows: CellView<SidebarRows>;
  state: SidebarState;
  bots: BotActions;
  sections: SectionActions;
}

export const SidebarContext = createContext<SidebarParts | null>(null);

export const useSidebar = (): SidebarParts =>
  useRequiredContext(SidebarContext, 'A part of the sidebar', 'Sidebar');

export const useSidebarInteraction = <Part>(select: (interaction: SidebarInteraction) => Part): Part =>
  useStoreSelector(useSidebar().state.snapshots, select, Object.is);

export const useSidebarAgent = (agentId: string) =>
  useStoreSelector(useSidebar().rows, ({ agentsById }) => agentsById.get(agentId), Object.is);
