import {
  setSkillFrontMatterName,
  skillBodyOf,
  skillFrontMatterValue,
  withSkillFrontMatter,
} from '../../../foundation/model/bots/skillFrontMatter.ts';
import { skillKeyOf, skillTitleOf } from '../../../foundation/model/bots/skillNames.ts';
import type { ReadFile } from './readPickedFiles.ts';

export interface PreparedSkill {
  name: string;
  content: string;
}

/** Both are kept as skills. What was uploaded as a file also keeps its file name, which tells it from a skill. */
export type ImportKind = 'skill' | 'file';

/** A skill in a file of this name is named after its folder, unless the file gives it a name. */
export const SKILL_FILE_NAME = 'SKILL.md';

/** Names and titles that are taken, grown by each file that is converted. */
export interface NamingContext {
  onBot: Set<string>;
  titles: Set<string>;
}

export const namingContextOf = (names: readonly string[]): NamingContext => ({
  onBot: new Set(names.map(skillKeyOf)),
  titles: new Set(names.map(skillKeyOf)),
});

/** “notes”, then “notes-2” or “Notes 2”. */
function uniqueIn(taken: Set<string>, wanted: string, joint: string): string {
  let found = wanted;
  for (let count = 2; taken.has(skillKeyOf(found)); count++) found = `${wanted}${joint}${count}`;
  taken.add(skillKeyOf(found));
  return found;
}

const partsOf = (path: string) => path.split(/[\\/]+/).filter((part) => part !== '' && part !== '.');

/** Empty for a path that names no file. */
export const normalizedPathOf = (path: string): string => partsOf(path).join('/');

function stemOf(path: string): string {
  const parts = partsOf(path);
  const file = parts.at(-1) ?? '';
  const isNamedByFolder = file.toLowerCase() === SKILL_FILE_NAME.toLowerCase() && parts.length > 1;
  return isNamedByFolder ? parts.at(-2)! : file.replace(/\.\w+$/, '');
}

const headingOf = (content: string) => /^#[ \t]+(\S.*)$/m.exec(skillBodyOf(content))?.[1]?.trim() ?? '';

export function skillFromFile(
  { path, content }: ReadFile,
  context: NamingContext,
  kind: ImportKind,
): PreparedSkill {
  const file = partsOf(path).at(-1) ?? '';
  const extension = /\.(\w+)$/.exec(file)?.[1] ?? '';
  const ownName = skillFrontMatterValue(content, 'name').trim();
  if (skillKeyOf(ownName) !== '') {
    const name = uniqueIn(context.onBot, ownName, /\s/.test(ownName) ? ' ' : '-');
    const named = name === ownName ? content : setSkillFrontMatterName(name, content);
    return { name, content: withSkillFrontMatter(named, { extension }) };
  }
  const stem = stemOf(path);
  const slug = skillKeyOf(stem) || 'file';
  const name = uniqueIn(context.onBot, slug, '-');
  const wanted = headingOf(content) || skillTitleOf(stem, 'en');
  const title = wanted === slug ? name : uniqueIn(context.titles, wanted, ' ');
  if (title === name) context.titles.add(skillKeyOf(title));
  const isSkill = kind === 'skill' || file.toLowerCase() === SKILL_FILE_NAME.toLowerCase();
  const fileName = isSkill ? '' : file;
  return {
    name,
    content: withSkillFrontMatter(setSkillFrontMatterName(title, content), { extension, fileName }),
  };
}
