import type { Skill } from '../../../../contracts/coordinator/skill.ts';

export interface SkillRow {
  key: string;
  title: string;
  isInstalled: boolean;
  isWanted: boolean;
  /** In the user's own library. */
  source: Skill | undefined;
}

export interface SkillFailure {
  name: string;
  action: 'add' | 'remove';
  reason: 'missing' | 'failed';
}

/** One failure doesn't stop the others. `positions`: the rows that the Bot has afterwards. */
export async function applySkills(
  rows: readonly SkillRow[],
  deps: {
    add(source: Skill): Promise<void>;
    remove(key: string): Promise<void>;
    report(error: unknown): void;
  },
): Promise<{ positions: number[]; failures: SkillFailure[] }> {
  const installed = new Set(rows.filter(({ isInstalled }) => isInstalled));
  const failures: SkillFailure[] = [];
  const succeeds = (write: Promise<void>, name: string, action: SkillFailure['action']) =>
    write.then(
      () => true,
      (error: unknown) => {
        deps.report(error);
        failures.push({ name, action, reason: 'failed' });
        return false;
      },
    );
  for (const row of rows.filter(({ isWanted, isInstalled }) => isWanted && !isInstalled)) {
    if (!row.source) failures.push({ name: row.title, action: 'add', reason: 'missing' });
    else if (await succeeds(deps.add(row.source), row.title, 'add')) installed.add(row);
  }
  for (const row of rows.filter(({ isWanted, isInstalled }) => !isWanted && isInstalled))
    if (await succeeds(deps.remove(row.key), row.title, 'remove')) installed.delete(row);
  return { positions: rows.flatMap((row, position) => (installed.has(row) ? position : [])), failures };
}
