import { type SkillSpec, skillsIn } from '../../../contracts/coordinator/skill.ts';
import { changedElsewhere } from '../changedElsewhere.ts';
import { orAsListed } from '../reads/orAsListed.ts';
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
  /** Without an answer yet. Each may have landed, and is nobody else's change. */
  let sent: SkillSpec[] = [];
  return async (
    from: SkillSpec,
    spec: SkillSpec,
    read: () => Promise<unknown[]>,
    write: () => Promise<unknown[]>,
  ): Promise<void> => {
    const account = accountScope();
    const listed = await read();
    if (![from, ...sent].some((known) => hasSkill(known)(listed))) throw changedElsewhere(text.skillChanged);
    sent.push(spec);
    await orAsListed(write(), read, hasSkill(spec), account);
    sent = [];
  };
}
