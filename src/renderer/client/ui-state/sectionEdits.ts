import {
  AGENTS_SECTION_ID,
  type SidebarSection,
  SidebarSectionsModel,
} from '../../../foundation/model/bots/sidebarSections.ts';

export type Sections = readonly SidebarSection[];

/** Says what to change, not the result, so that it also fits a list that was changed elsewhere meanwhile. */
export type SectionEdit = (sections: Sections) => Sections;

export interface SectionCommands {
  /** A new section above the other Bots, with these Bots in it. Answers its id. */
  create(name: string, agentIds?: readonly string[]): string;
  rename(sectionId: string, name: string): void;
  /** Removes the section. Its Bots are then in none. */
  remove(sectionId: string): void;
  /** Sections that aren't named stay, behind the others. */
  reorder(sectionIds: readonly string[]): void;
  /** Moves the Bots to a section. `AGENTS_SECTION_ID` takes them out of theirs. */
  assignAgents(agentIds: readonly string[], sectionId: string): void;
}

export const applyEdits = (sections: Sections, edits: readonly SectionEdit[]): Sections =>
  edits.reduce((list, edit) => SidebarSectionsModel.normalize(edit(list)), sections);

const assigned = (sections: Sections, agentIds: readonly string[], sectionId: string) =>
  SidebarSectionsModel.assignAgents(sections, agentIds, sectionId) ?? sections;

export const createSectionCommands = (submit: (edit: SectionEdit) => void): SectionCommands => ({
  create(name, agentIds = []) {
    const id = crypto.randomUUID();
    submit((sections) => {
      const others = sections.findIndex((section) => section.id === AGENTS_SECTION_ID);
      return assigned(sections.toSpliced(Math.max(others, 0), 0, { id, name, agentIds: [] }), agentIds, id);
    });
    return id;
  },
  rename: (sectionId, name) =>
    submit((sections) =>
      sections.map((section) => (section.id === sectionId ? { ...section, name } : section)),
    ),
  remove(sectionId) {
    if (sectionId !== AGENTS_SECTION_ID) submit((sections) => sections.filter(({ id }) => id !== sectionId));
  },
  reorder(sectionIds) {
    const rankOf = ({ id }: SidebarSection) =>
      sectionIds.includes(id) ? sectionIds.indexOf(id) : sectionIds.length;
    submit((sections) => sections.toSorted((one, other) => rankOf(one) - rankOf(other)));
  },
  assignAgents: (agentIds, sectionId) => submit((sections) => assigned(sections, agentIds, sectionId)),
});
