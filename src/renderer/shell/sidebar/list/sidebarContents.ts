import { useMemo } from 'react';
import { AGENTS_SECTION_ID } from '../../../../foundation/model/bots/sidebarSections.ts';
import type { SidebarThreadRows } from '../../../client/activity/shownThreadIds.ts';
import { hiddenBotIdsOf } from '../../../client/roster/hiddenBots.ts';
import {
  groupAgentsBySection,
  type SidebarSectionGroup,
  sidebarOrderOf,
} from '../../../client/roster/sidebarOrder.ts';
import { useClient } from '../../../client/useClient.tsx';
import { useStore, useStoreSelector } from '../../../platform/stores/useStoreSelector.ts';
import type { SidebarRows } from '../previewPace.ts';
import { useSidebar } from '../sidebarContext.ts';
import { THREAD_ROW_PX } from '../threads/lazyThreads.tsx';
import { useSidebarSections } from '../sections/useSidebarSections.ts';

/** All that the list knows of a Bot. Its row follows the rest by itself. */
export interface ListedAgent {
  id: string;
  /** 1 while it has something for the user. */
  weight: number;
  /** The height of the threads under its row. */
  extraPx?: number;
}

export type ListedSection = SidebarSectionGroup<ListedAgent>;

export interface SidebarContents {
  pinnedIds: readonly string[];
  /** The user's sections, or else one that holds all other Bots. */
  sections: readonly ListedSection[];
  isFlat: boolean;
  hiddenIds: readonly string[];
  /** The Bots in sight, from top to bottom. */
  sidebarOrder: readonly string[];
  threadRows: SidebarThreadRows;
  /** All listed Bots, before the unread filter. */
  agents: readonly ListedAgent[];
  currentAgentId: string | null;
}

const listedOf = ({ rows }: SidebarRows): ListedAgent[] =>
  rows
    .filter((row) => !row.isHiddenFromSidebar)
    .map((row) => ({ id: row.id, weight: row.hasUnread || row.awaitingUserResponse ? 1 : 0 }));

function withThreads(agent: ListedAgent, threadRows: SidebarThreadRows): ListedAgent {
  const under = threadRows.get(agent.id);
  return under
    ? { ...agent, extraPx: (under.pendingNonces.length + under.taskIds.length) * THREAD_ROW_PX }
    : agent;
}

export function useSidebarContents(): SidebarContents {
  const { uiState, selection, agentTasks } = useClient();
  const { rows } = useSidebar();
  const all = useStoreSelector(rows, listedOf);
  const hiddenIds = useStoreSelector(rows, hiddenBotIdsOf);
  const pins = useStore(uiState.pinnedAgents);
  const isUnreadOnly = useStore(uiState.isSidebarUnreadOnly);
  const currentAgentId = useStoreSelector(selection.snapshots, (state) => state.currentAgentId);
  const { sections: own } = useSidebarSections();
  const threadRows = useStore(agentTasks.sidebarThreadRowSnapshots);
  const keptId = isUnreadOnly ? currentAgentId : null;

  const placed = useMemo(() => {
    const shown = isUnreadOnly ? all.filter(({ id, weight }) => weight > 0 || id === keptId) : all;
    const agents = shown.map((agent) => withThreads(agent, threadRows));
    const ids = new Set(agents.map(({ id }) => id));
    const pinnedIds = pins.filter((id) => ids.has(id));
    const isFlat = !own?.length;
    const sections = isFlat ? [{ id: AGENTS_SECTION_ID, name: '', agentIds: [], isCollapsed: false }] : own;
    const contents = { agents, pinnedIds, sections };
    return {
      pinnedIds,
      isFlat,
      sections: groupAgentsBySection(contents),
      sidebarOrder: sidebarOrderOf(contents),
    };
  }, [all, pins, own, isUnreadOnly, keptId, threadRows]);

  return { ...placed, agents: all, hiddenIds, threadRows, currentAgentId };
}
