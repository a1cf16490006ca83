import type { Skill } from '../../../../contracts/coordinator/skill.ts';
import type { SkippedFile } from '../../../client/skills/readPickedFiles.ts';
import type { SkillDraft } from './slotEntries.ts';

/** `list` is what can be added. */
type PlainView =
  | { kind: 'list' }
  | { kind: 'write' }
  | { kind: 'import'; drafts: SkillDraft[]; skipped: readonly SkippedFile[] };

export type SkillsView =
  | PlainView
  | { kind: 'added' }
  | { kind: 'skill' | 'edit'; name: string }
  | { kind: 'candidate'; skillId: string };

export type ResolvedSkillsView = PlainView | { kind: 'skill' | 'edit' | 'candidate'; skill: Skill };

/** Null when no sheet covers the Bot's own list: after a skill was added, and when the shown one has gone. */
export function resolveSkillsView(
  view: SkillsView,
  skills: readonly Skill[],
  candidates: readonly Skill[],
): ResolvedSkillsView | null {
  switch (view.kind) {
    case 'added':
      return null;
    case 'skill':
    case 'edit': {
      const skill = skills.find(({ name }) => name === view.name);
      return skill ? { kind: view.kind, skill } : null;
    }
    case 'candidate': {
      const skill = candidates.find(({ id }) => id === view.skillId);
      return skill ? { kind: 'candidate', skill } : { kind: 'list' };
    }
    default:
      return view;
  }
}
