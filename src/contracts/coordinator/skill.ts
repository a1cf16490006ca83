import { flag, nonBlankText, text } from '../../foundation/validate/namedValidators.ts';
import { type Checked, rpcNullable, rpcObject, rpcOptional } from '../../foundation/validate/rpcValidator.ts';
import { readableIn } from './readableIn.ts';

/** What a person writes of a skill. */
export const skillSpec = rpcObject({ name: nonBlankText, description: text, body: nonBlankText });
export type SkillSpec = Checked<typeof skillSpec>;

/** `source` is `user` for one of the user's own library, which only they may change. */
const skillRecord = rpcObject({
  id: nonBlankText,
  name: text,
  description: text,
  body: text,
  source: text,
  /** The plugin that brought it, where `source` is `plugin`. */
  pluginId: rpcOptional(rpcNullable(text)),
  publishedByCurrentUser: rpcOptional(rpcNullable(flag)),
});
export type Skill = Checked<typeof skillRecord>;

export const skillsIn = (listed: unknown): Skill[] =>
  readableIn(Array.isArray(listed) ? listed : [], skillRecord);
