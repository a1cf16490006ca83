import {
  setSkillFrontMatterName,
  skillFrontMatterValue,
  withSkillFrontMatter,
} from '../../../../foundation/model/bots/skillFrontMatter.ts';
import { skillKeyOf } from '../../../../foundation/model/bots/skillNames.ts';
import type { SkillDraft } from './slotEntries.ts';

export const MOST_SKILL_BYTES = 256 * 1024;
/** As long as a file's name may be. */
const LONGEST_NAME = 255;

async function draftOf(file: File): Promise<SkillDraft | null> {
  // A file that has gone since it was picked is as unreadable as an empty one.
  const content = file.size > MOST_SKILL_BYTES ? '' : await file.text().catch(() => '');
  const [, stem = file.name, extension = ''] = /^(.+)\.(\w+)$/.exec(file.name) ?? [];
  const ownName = skillFrontMatterValue(content, 'name');
  const name = ownName !== '' && ownName.length <= LONGEST_NAME ? ownName : stem;
  if (content.trim() === '' || content.includes('\0') || skillKeyOf(name) === '') return null;
  const body = setSkillFrontMatterName(
    name,
    // One that names itself is a skill. Any other is a file, and keeps its name.
    withSkillFrontMatter(content, { extension, fileName: ownName === '' ? file.name : '' }),
  );
  return { name, description: skillFrontMatterValue(content, 'description'), body };
}

export async function readSkillFiles(files: readonly File[]) {
  const read = await Promise.all(files.map(draftOf));
  return {
    drafts: read.filter((draft) => draft !== null),
    unreadableNames: files.filter((_, index) => !read[index]).map(({ name }) => name),
  };
}
