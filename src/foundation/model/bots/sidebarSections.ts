import { areJsonValuesEqual } from '../../validate/json.ts';
import { isUnknownRecord } from '../../validate/records.ts';
import { parseAgentId } from './agentId.ts';

export interface SidebarSection {
  id: string;
  name: string;
  agentIds: readonly string[];
  /** Whether the section is folded. Absent in lists that don't tell. */
  isCollapsed?: boolean;
}

export type FoldedSidebarSection = SidebarSection & { isCollapsed: boolean };

/** The section of all Bots that are in none of the user's own. Its list of Bots stays empty. */
export const AGENTS_SECTION_ID = '__agents__';
const agentsSection: SidebarSection = { id: AGENTS_SECTION_ID, name: 'Bots', agentIds: [] };

/**
 * The user's sections in their order. A list is either empty or holds a section of the user's and, once, the section
 * of all other Bots. No Bot is in two of them.
 */
export const SidebarSectionsModel = {
  normalize(sections: readonly SidebarSection[]): SidebarSection[] {
    const seen = new Set<string>();
    const placed = new Set<string>();
    const normal = sections.flatMap(({ id: given, name, agentIds }) => {
      const id = given.trim();
      if (id === '' || seen.has(id)) return [];
      seen.add(id);
      if (id === AGENTS_SECTION_ID) return [agentsSection];
      const own = agentIds.filter((agentId) => agentId !== '' && !placed.has(agentId) && placed.add(agentId));
      return [{ id, name, agentIds: own }];
    });
    if (normal.every(({ id }) => id === AGENTS_SECTION_ID)) return [];
    return seen.has(AGENTS_SECTION_ID) ? normal : [...normal, agentsSection];
  },

  /** Drops invalid sections and Bot ids. */
  parse: (values: readonly unknown[]): SidebarSection[] =>
    SidebarSectionsModel.normalize(
      values.flatMap((value) => {
        if (!isUnknownRecord(value) || typeof value.id !== 'string') return [];
        const agentIds = Array.isArray(value.agentIds) ? value.agentIds : [];
        return {
          id: value.id,
          name: typeof value.name === 'string' ? value.name : '',
          agentIds: agentIds.flatMap((agentId) => parseAgentId(agentId) ?? []),
        };
      }),
    ),

  /** Whether two lists are equal, apart from which sections are folded. */
  areEqual(one: readonly SidebarSection[], other: readonly SidebarSection[]): boolean {
    const contents = ({ id, name, agentIds }: SidebarSection) => [id, name, agentIds];
    return areJsonValuesEqual(one.map(contents), other.map(contents));
  },

  /** What is stored and sent: which sections are folded is each computer's own affair. */
  withoutFolds: (sections: readonly SidebarSection[]) =>
    sections.map(({ id, name, agentIds }) => ({ id, name, agentIds: [...agentIds] })),

  withFolds: (sections: readonly SidebarSection[], collapsedIds: readonly string[]): FoldedSidebarSection[] =>
    sections.map((section) => ({ ...section, isCollapsed: collapsedIds.includes(section.id) })),

  /** Null when the target is no longer there. */
  assignAgents(
    sections: readonly SidebarSection[],
    agentIds: Iterable<string>,
    targetId: string,
  ): SidebarSection[] | null {
    const normal = SidebarSectionsModel.normalize(sections);
    if (targetId !== AGENTS_SECTION_ID && !normal.some(({ id }) => id === targetId)) return null;
    const moved = new Set(agentIds);
    return normal.map((section) => {
      const others = section.agentIds.filter((agentId) => !moved.has(agentId));
      const isTarget = section.id === targetId && targetId !== AGENTS_SECTION_ID;
      return { ...section, agentIds: isTarget ? [...others, ...moved] : others };
    });
  },

  /** Sections that don't say whether they are folded stay as they were. */
  carryFolds({
    sections,
    stored = [],
  }: {
    sections: readonly SidebarSection[];
    stored?: readonly SidebarSection[];
  }): FoldedSidebarSection[] {
    const collapsed = new Map(
      [...stored, ...sections].flatMap(({ id, isCollapsed }) =>
        isCollapsed === undefined ? [] : [[id.trim(), isCollapsed] as const],
      ),
    );
    return SidebarSectionsModel.normalize(sections).map((section) => ({
      ...section,
      isCollapsed: collapsed.get(section.id) ?? false,
    }));
  },
};
