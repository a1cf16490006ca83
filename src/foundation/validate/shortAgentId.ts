import { parseAgentId } from '../model/bots/agentId.ts';
import { textMatching } from './namedValidators.ts';

/** A Bot's id for where a longer one has no room. */
export const shortAgentId = textMatching(
  'non-blank string of at most 64 characters',
  (value) => value.length <= 64 && parseAgentId(value) !== null,
);
