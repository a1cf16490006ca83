import {
  AGENTS_SECTION_ID,
  type FoldedSidebarSection,
} from '../../../foundation/model/bots/sidebarSections.ts';

/** A section as the sidebar shows it. */
export interface SidebarSectionGroup<Agent> {
  id: string;
  name: string;
  /** Whether it holds the Bots that are in none of the user's sections. */
  isSynthetic: boolean;
  isCollapsed: boolean;
  agents: Agent[];
}

export interface SidebarContents<Agent> {
  /** The visible Bots. Within a section they keep this order. */
  agents: readonly Agent[];
  pinnedIds: readonly string[];
  sections: readonly FoldedSidebarSection[];
}

/** Empty while the user has no sections: the sidebar is then one plain list. */
export function groupAgentsBySection<Agent extends { id: string }>({
  agents,
  pinnedIds,
  sections,
}: SidebarContents<Agent>): SidebarSectionGroup<Agent>[] {
  const pinned = new Set(pinnedIds);
  const sectionIdOf = new Map(
    sections.flatMap(({ id, agentIds }) => agentIds.map((agentId) => [agentId, id])),
  );
  const members = Map.groupBy(
    agents.filter(({ id }) => !pinned.has(id)),
    ({ id }) => sectionIdOf.get(id) ?? AGENTS_SECTION_ID,
  );
  return sections
    .map(({ id, name, isCollapsed }) => ({
      id,
      name,
      isSynthetic: id === AGENTS_SECTION_ID,
      isCollapsed,
      agents: members.get(id) ?? [],
    }))
    .filter((group) => !group.isSynthetic || group.agents.length > 0);
}

/** The ids of the Bots in sight, from top to bottom: the pinned ones, then each section that isn't folded. */
export function sidebarOrderOf(contents: SidebarContents<{ id: string }>): string[] {
  const { agents, pinnedIds, sections } = contents;
  const visible = new Set(agents.map(({ id }) => id));
  const listed =
    sections.length === 0
      ? agents
      : groupAgentsBySection(contents).flatMap((group) => (group.isCollapsed ? [] : group.agents));
  return [...new Set([...pinnedIds.filter((id) => visible.has(id)), ...listed.map(({ id }) => id)])];
}
