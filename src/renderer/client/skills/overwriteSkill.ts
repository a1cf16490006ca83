import { type SkillSpec, skillsIn } from '../../../contracts/coordinator/skill.ts';
import { changedElsewhere } from '../changedElsewhere.ts';
import { withLostWriteCheck } from '../reads/withLostWriteCheck.ts';
import { text } from './messages.ts';

/** No two skills have the same name. */
export const hasSkill = (spec: SkillSpec) => (listed: readonly unknown[]) =>
  skillsIn(listed).some(
    ({ name, description, body }) =>
      name === spec.name && description === spec.description && body === spec.body,
  );

export type OverwriteSkill = ReturnType<typeof createSkillOverwriting>;

/** Refuses when somebody else has changed the skill since `from` was read. */
export function createSkillOverwriting(accountScope: () => AbortSignal) {
  /** Changes that have no answer yet, by the name of their skill. Each may have landed, and is nobody else's change. */
  const sent = new Map<string, SkillSpec[]>();
  return async (
    from: SkillSpec,
    spec: SkillSpec,
    read: () => Promise<unknown[]>,
    write: () => Promise<unknown[]>,
  ): Promise<void> => {
    const account = accountScope();
    const listed = await read();
    const own = sent.get(from.name) ?? [];
    if (![from, ...own].some((known) => hasSkill(known)(listed))) throw changedElsewhere(text.skillChanged);
    sent.set(from.name, [...own, spec]);
    await withLostWriteCheck(write(), read, hasSkill(spec), account);
    sent.delete(from.name);
  };
}
