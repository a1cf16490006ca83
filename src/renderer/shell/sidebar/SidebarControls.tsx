import { type MouseEvent, use, useEffect, useEffectEvent } from 'react';
import { useMainAgent } from '../../client/roster/useMainAgent.ts';
import { ShellActionsContext } from '../../client/shellActions.ts';
import { useClient } from '../../client/useClient.tsx';
import { Button } from '../../platform/ui-kit/buttons/Button.tsx';
import { IconButton, type IconButtonProps } from '../../platform/ui-kit/buttons/IconButton.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { useStore, useStoreSelector } from '../../platform/stores/useStoreSelector.ts';
import { Tooltip } from '../../platform/ui-kit/floating/Tooltip.tsx';
import type { ToggledFrom } from '../layout/shellFrame.ts';
import { sidebarToggleButton } from '../layout/sidebarToggleButton.ts';
import { canDelete } from './actions/botActions.ts';
import { LazyMarketplaceControl } from './LazyMarketplaceControl.ts';
import { text } from './messages.ts';
import { text as sectionText } from './sections/messages.ts';
import { SidebarSearchBar, SidebarSearchButton } from './SearchControls.tsx';
import { useSidebarInteraction, useSidebar } from './sidebarContext.ts';
import { TasksControl, useTasksPlacement } from './threads/lazyThreads.tsx';

export interface SidebarTopProps {
  onOpenSearch?: ((query?: string) => void) | undefined;
  onToggleCollapsed?: ((from: ToggledFrom) => void) | undefined;
}

export function SidebarTop({ onOpenSearch, onToggleCollapsed }: SidebarTopProps) {
  const say = useTranslate();
  const hasTasks = useTasksPlacement() === 'header';
  return (
    <div className="tamb-agents-sidebar__top">
      {onOpenSearch ? <SidebarSearchBar onOpenSearch={onOpenSearch} /> : <h2>{say(text.chats)}</h2>}
      {hasTasks && <TasksControl place="header" />}
      {onToggleCollapsed && <CollapseButton isExpanded onClick={() => onToggleCollapsed('sidebar')} />}
      <MenuButton menu="new" icon="plus" aria-label={say(text.newBot)} />
    </div>
  );
}

export function SidebarRailNewGroup({ onOpenSearch, onToggleCollapsed }: SidebarTopProps) {
  const say = useTranslate();
  const hasTasks = useTasksPlacement() !== null;
  const openCustomize = use(ShellActionsContext)?.openCustomize;
  return (
    <div className="tamb-agents-sidebar__rail-new">
      {onToggleCollapsed && <CollapseButton isExpanded={false} onClick={() => onToggleCollapsed('rail')} />}
      {onOpenSearch && <SidebarSearchButton onOpenSearch={onOpenSearch} />}
      <MenuButton menu="new" icon="plus" aria-label={say(text.newBot)} />
      {hasTasks && <TasksControl place="rail" />}
      {openCustomize && <LazyMarketplaceControl place="rail" onOpen={openCustomize} />}
    </div>
  );
}

const ToolButton = ({ tooltip, ...props }: IconButtonProps & { tooltip: string }) => (
  <Tooltip content={tooltip}>
    <IconButton variant="ghost" size="lg" aria-label={tooltip} {...props} />
  </Tooltip>
);

function CollapseButton({ isExpanded, onClick }: { isExpanded: boolean; onClick(): void }) {
  const say = useTranslate();
  return (
    <ToolButton
      {...sidebarToggleButton}
      icon="layout-sidebar-left"
      className="tamb-agents-sidebar__collapse"
      tooltip={say(isExpanded ? text.collapse : text.expand)}
      aria-label={say(text.toggleCompact)}
      aria-expanded={isExpanded}
      onClick={onClick}
    />
  );
}

function MenuButton({ menu, ...props }: IconButtonProps & { menu: 'new' | 'move-selected' }) {
  const { state } = useSidebar();
  const isOpen = useSidebarInteraction((interaction) => interaction.menu?.kind === menu);
  const closeOwn = useEffectEvent(() => {
    if (isOpen) state.change({ menu: null });
  });
  // In a window that becomes narrow, the menu would stay where the button was.
  useEffect(() => () => closeOwn(), []);
  const open = ({ currentTarget }: MouseEvent) => {
    const { left, bottom } = currentTarget.getBoundingClientRect();
    state.change({ menu: { kind: menu, at: { x: left, y: bottom + 2 } } });
  };
  return (
    <IconButton
      variant="ghost"
      size="lg"
      aria-haspopup="menu"
      aria-expanded={isOpen}
      onClick={open}
      {...props}
    />
  );
}

/** What can be done with all selected Bots at once. */
export function SelectionActions({ isRail }: { isRail: boolean }) {
  const say = useTranslate();
  const { state, bots, rows } = useSidebar();
  const main = useMainAgent();
  const selectedIds = useSidebarInteraction((interaction) => interaction.selectedIds);
  const { selectedCount, isDeleteDisabled } = useStoreSelector(rows, ({ agentsById }) => {
    const selected = [...selectedIds].flatMap((id) => agentsById.get(id) ?? []);
    return {
      selectedCount: selected.length,
      isDeleteDisabled: selected.some(
        (agent) => !canDelete(agent) || (main.kind === 'known' && main.agentId === agent.id),
      ),
    };
  });
  return (
    <div className={isRail ? 'tamb-agents-sidebar__rail-actions' : 'tamb-agents-sidebar__top'}>
      {!isRail && <h2 aria-live="polite">{say(text.selectedCount, { count: selectedCount })}</h2>}
      {!isRail && <MenuButton menu="move-selected" icon="folder" aria-label={say(sectionText.moveTo)} />}
      {selectedCount > 0 && (
        <ToolButton
          icon="trash"
          className="tamb-agents-sidebar__delete-selected"
          tooltip={say(text.deleteSelected)}
          aria-label={say(text.deleteSelectedBots, { selectedCount })}
          disabled={isDeleteDisabled}
          onClick={() => bots.requestDelete(bots.targetsOf(null))}
        />
      )}
      <ToolButton
        icon="close"
        className="tamb-agents-sidebar__clear-selection"
        tooltip={say(text.clearSelection)}
        onClick={state.clearSelection}
      />
    </div>
  );
}

/** The filter is switched on elsewhere, so the list has to say why it is short. */
export function UnreadFilterNote() {
  const say = useTranslate();
  const { uiState } = useClient();
  if (!useStore(uiState.isSidebarUnreadOnly)) return null;
  return (
    <div className="tamb-agents-sidebar__filter">
      {say(text.unreadOnly)}
      <Button variant="ghost" size="sm" onClick={() => uiState.setSidebarUnreadOnly(false)}>
        {say(text.showAll)}
      </Button>
    </div>
  );
}
