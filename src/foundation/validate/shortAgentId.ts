import { parseAgentId } from '../model/bots/agentId.ts';
import { textMatching } from './namedValidators.ts';

/** A Bot's id, for places that have no room for a longer one. */
export const shortAgentId = textMatching(
  'non-blank string of at most 64 characters',
  (value) => value.length <= 64 && parseAgentId(value) !== null,
);
