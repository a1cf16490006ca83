import { fuzzyScore } from '../../../platform/search/fuzzyScore.ts';
import type { MenuAction, MenuSkill, SkillOptions, ToolIconReference } from './menuOptions.ts';

export type SkillMenuEntry = { id: string; label: string; subtitle: string } & (
  | { kind: 'skill'; tag: 'skill' | 'automation'; icon: ToolIconReference | undefined; skill: MenuSkill }
  | { kind: 'action'; tag: 'action'; action: MenuAction }
);

const MENU_LIMIT = 12;
/** How many rows are kept for actions, however many skills match. */
const ACTION_RESERVE = 4;

/** Every word has to be found. */
const actionScore = ({ label }: MenuAction, words: readonly string[]) =>
  words.reduce((sum, word) => sum + (fuzzyScore(label, word, { requireWordStart: true }) ?? -Infinity), 0);

export function skillMenuEntriesOf(sources: SkillOptions, typed: string, locale: string): SkillMenuEntry[] {
  const normalize = (words: string) => words.normalize('NFKC').toLocaleLowerCase(locale);
  const query = normalize(typed.trim());
  const words = query.split(/\s+/).filter(Boolean);

  const skills = sources
    .getSkills()
    .filter(({ name, displayLabel }) => [name, displayLabel].some((one) => normalize(one).includes(query)))
    .map(
      (skill): SkillMenuEntry => ({
        kind: 'skill',
        id: skill.id,
        label: skill.displayLabel,
        tag: skill.trigger ? 'automation' : 'skill',
        subtitle: skill.trigger?.scheduleDescription ?? skill.description,
        icon: sources.resolveSkillIcon(skill),
        skill,
      }),
    );
  const actions = sources
    .getActions()
    .map((action) => ({ action, score: actionScore(action, words) }))
    .filter(({ score }) => score > -Infinity)
    .sort((one, other) => other.score - one.score)
    .map(
      ({ action }): SkillMenuEntry => ({
        kind: 'action',
        id: `action:${action.id}`,
        label: action.label,
        tag: 'action',
        subtitle: action.detail ?? '',
        action,
      }),
    );
  const skillSlots = MENU_LIMIT - Math.min(actions.length, ACTION_RESERVE);
  return [...skills.slice(0, skillSlots), ...actions].slice(0, MENU_LIMIT);
}
