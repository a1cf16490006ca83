import type { Skill } from '../../../contracts/coordinator/skill.ts';
import { skillFrontMatterValue } from '../../../foundation/model/bots/skillFrontMatter.ts';

/** A file that was uploaded keeps its name in its front matter. Without one, it is a skill. */
export const fileNameOf = ({ body }: Pick<Skill, 'body'>): string => skillFrontMatterValue(body, 'filename');
