import { flag, number, text } from '../../foundation/validate/namedValidators.ts';
import { rpcUnion } from '../../foundation/validate/rpcValidator.ts';

/** What a user can enter where a plugin is set up. */
export const setupValue = rpcUnion(text, number, flag);
