import { skillKeyOf } from '../../../foundation/model/bots/skillNames.ts';
import { captureError } from '../../platform/errorReports.ts';
import { type ReadFile, readPickedFiles, type SkippedFile } from './readPickedFiles.ts';
import {
  type ImportKind,
  namingContextOf,
  normalizedPathOf,
  type PreparedSkill,
  SKILL_FILE_NAME,
  skillFromFile,
} from './skillFromFile.ts';
import { LONGEST_SKILL, MAX_BOT_SKILLS } from './skillLimits.ts';

export type ImportStatus =
  | { kind: 'idle' | 'reading' | 'failed' }
  | { kind: 'done'; added: number; skipped: readonly SkippedFile[] }
  | { kind: 'nothing'; skipped: readonly SkippedFile[] };

export interface ImportTarget {
  kind: ImportKind;
  /** Names of what the Bot has, or nothing while that isn't known. */
  readListing(): Promise<readonly string[] | undefined>;
  /** Answers how many were added. */
  addSkills(skills: readonly PreparedSkill[]): Promise<number>;
}

interface ImportResult {
  /** Absent when nothing was picked. */
  status?: ImportStatus;
  written: readonly PreparedSkill[];
}

/** Turns files into skills, as many as the Bot has room for. */
export function prepareSkillImport(files: readonly ReadFile[], taken: readonly string[], kind: ImportKind) {
  const skipped: SkippedFile[] = [];
  const candidates: ReadFile[] = [];
  for (const { path: given, content } of files) {
    const path = normalizedPathOf(given);
    if (path === '') continue;
    if (content.trim() === '') skipped.push({ path, reason: 'empty' });
    else if (content.length > LONGEST_SKILL) skipped.push({ path, reason: 'too-large' });
    else candidates.push({ path, content });
  }
  const context = namingContextOf(taken);
  const room = Math.max(0, MAX_BOT_SKILLS - new Set(taken.map(skillKeyOf)).size);
  const converted = candidates.map((file) => skillFromFile(file, context, kind));
  for (const { name } of converted.slice(room))
    skipped.push({ path: `${name}/${SKILL_FILE_NAME}`, reason: 'too-many-skills' });
  return { skills: converted.slice(0, room), skipped };
}

export async function importSkillFiles(
  files: readonly File[],
  target: ImportTarget,
  alsoTaken: readonly string[] = [],
): Promise<ImportResult> {
  if (files.length === 0) return { written: [] };
  try {
    const [{ read, skipped }, listed] = await Promise.all([readPickedFiles(files), target.readListing()]);
    if (!listed) return { status: { kind: 'failed' }, written: [] };
    const prepared = prepareSkillImport(read, [...listed, ...alsoTaken], target.kind);
    const allSkipped = [...skipped, ...prepared.skipped];
    if (prepared.skills.length === 0)
      return { status: { kind: 'nothing', skipped: allSkipped }, written: [] };
    const added = await target.addSkills(prepared.skills);
    return {
      status: added > 0 ? { kind: 'done', added, skipped: allSkipped } : { kind: 'failed' },
      written: added === prepared.skills.length ? prepared.skills : [],
    };
  } catch (error) {
    captureError(error, { area: 'bot-skills', level: 'warning' });
    return { status: { kind: 'failed' }, written: [] };
  }
}
