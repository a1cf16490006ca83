import { rpcUnion } from '../../foundation/validate/rpcValidator.ts';
import { flag, number, text } from './namedValidators.ts';

/** What a user can enter where a plugin is set up. */
export const setupValue = rpcUnion(text, number, flag);
