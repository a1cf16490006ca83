import type { Skill } from '../../../contracts/coordinator/skill.ts';
import { resolveSkillsView } from '../../bots/manage/skills/skillViews.ts';
import { withoutFiles } from '../../client/skills/fileSkills.ts';

export type ContextSurface = 'skills' | 'files';

/** `list` is what the surface begins with, `added` the skills that the Bot has. */
export type TeamBotContextView =
  | { kind: 'list' | 'added' }
  | { kind: 'skill' | 'edit'; name: string }
  | { kind: 'candidate'; skillId: string };

export type ResolvedContextView =
  { kind: 'list' | 'added' } | { kind: 'skill' | 'edit' | 'candidate'; skill: Skill };

export interface ContextLists {
  surface: ContextSurface;
  onBot: readonly Skill[];
  library: readonly Skill[];
}

/** Leads back from a view whose subject has gone. */
export function resolveContextView(view: TeamBotContextView, lists: ContextLists): ResolvedContextView {
  const { surface, onBot, library } = lists;
  if (view.kind === 'list') return { kind: 'list' };
  const found = resolveSkillsView(view, onBot, library);
  if (found?.kind === 'list' || (found && 'skill' in found)) return found;
  const hasSkills = withoutFiles(onBot).length > 0;
  return { kind: surface === 'skills' && hasSkills ? 'added' : 'list' };
}

/** Null where there is nothing before the view. */
export function viewBefore(view: ResolvedContextView, surface: ContextSurface): TeamBotContextView | null {
  switch (view.kind) {
    case 'list':
      return null;
    case 'skill':
      return { kind: surface === 'files' ? 'list' : 'added' };
    case 'edit':
      return { kind: 'skill', name: view.skill.name };
    default:
      return { kind: 'list' };
  }
}
