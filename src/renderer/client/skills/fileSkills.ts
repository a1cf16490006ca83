import type { Skill } from '../../../contracts/coordinator/skill.ts';
import { skillFrontMatterValue } from '../../../foundation/model/bots/skillFrontMatter.ts';

/** A file that was uploaded keeps its name in its front matter. Without one, it is a skill. */
export const fileNameOf = ({ body }: Pick<Skill, 'body'>): string => skillFrontMatterValue(body, 'filename');

export const withoutFiles = <S extends Pick<Skill, 'body'>>(skills: readonly S[]): S[] =>
  skills.filter((skill) => fileNameOf(skill) === '');
