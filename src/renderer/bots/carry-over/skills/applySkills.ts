import type { Skill } from '../../../../contracts/coordinator/skill.ts';

export interface SkillRow {
  key: string;
  /** Position in the Bot's proposal. */
  position: number;
  title: string;
  /** What the Bot's own skill is called, which may be written otherwise than the title. Null when it has none. */
  installedName: string | null;
  isWanted: boolean;
  /** In the user's own library. */
  source: Skill | undefined;
}

export interface SkillFailure {
  name: string;
  action: 'add' | 'remove';
  reason: 'missing' | 'failed';
}

/** One failure doesn't stop the others. `positions` are those of the rows that the Bot has afterwards. */
export async function applySkills(
  rows: readonly SkillRow[],
  deps: {
    add(source: Skill): Promise<void>;
    remove(name: string): Promise<void>;
    report(error: unknown): void;
  },
): Promise<{ positions: number[]; failures: SkillFailure[] }> {
  const installed = new Set(rows.filter(({ installedName }) => installedName !== null));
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
  for (const row of rows.filter(({ isWanted, installedName }) => isWanted && installedName === null)) {
    if (!row.source) failures.push({ name: row.title, action: 'add', reason: 'missing' });
    else if (await succeeds(deps.add(row.source), row.title, 'add')) installed.add(row);
  }
  for (const row of rows.filter(({ isWanted }) => !isWanted))
    if (row.installedName !== null && (await succeeds(deps.remove(row.installedName), row.title, 'remove')))
      installed.delete(row);
  return { positions: rows.flatMap((row) => (installed.has(row) ? row.position : [])), failures };
}
