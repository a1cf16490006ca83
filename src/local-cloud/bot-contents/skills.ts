import type { Skill, SkillSpec } from '../../contracts/coordinator/skill.ts';
import { skillKeyOf } from '../../foundation/model/bots/skillNames.ts';
import { savedWithOwner } from '../sharing/botAccess.ts';
import type { CloudAccount } from '../world/accounts.ts';
import { Refused } from '../world/refused.ts';
import { librarySkills, startingContentsOf } from './startingContents.ts';

export function skillOf(spec: SkillSpec, source: string): Skill {
  const id = skillKeyOf(spec.name);
  if (id === '') throw new Refused('invalid', 'A skill’s name needs a letter or a digit.');
  return { id, name: spec.name.trim(), description: spec.description, body: spec.body, source };
}

/** The box and the backend tell of the same library. */
export const userSkillsOf = (account: CloudAccount): Skill[] =>
  account.keep('skills', () => librarySkills.map((spec) => skillOf(spec, 'user')));

export const botSkillsOf = (account: CloudAccount, botId: string): Skill[] =>
  savedWithOwner(account, botId, 'skills', (id) =>
    startingContentsOf(id).skills.map((spec) => skillOf(spec, 'bot')),
  );

export function addSkill(skills: Skill[], spec: SkillSpec, source: 'user' | 'bot'): Skill {
  const skill = skillOf(spec, source);
  refuseTakenName(skills, spec.name);
  if (skills.some(({ id }) => id === skill.id)) skill.id += `-${skills.length}`;
  skills.push(skill);
  return skill;
}

/** Only for checking whether a name is taken: calls give the name of a skill as it is listed. */
export const isNamed = (name: string) => (skill: Skill) => skillKeyOf(skill.name) === skillKeyOf(name);

export function refuseTakenName(skills: readonly Skill[], name: string): void {
  if (skills.some(isNamed(name))) throw new Refused('conflict', `There is a skill named “${name}” already.`);
}
