import {
  declarationOf,
  type MethodArgs,
  type MethodReply,
  type PageMethod,
} from '../../../../contracts/coordinator/methodTable.ts';
import type { ServerRequestContext, ServerRequests } from '../../../hostArea.ts';
import { checkedArgs } from './actionFailure.ts';

type TypedRequests = {
  [Method in PageMethod]?: (
    args: MethodArgs<Method>,
    of: ServerRequestContext,
  ) => Promise<MethodReply<Method>>;
};

/** Checks the arguments of each request as the coordinator's contract declares them. */
export const checkedRequests = (requests: TypedRequests): ServerRequests =>
  Object.fromEntries(
    Object.entries(requests as ServerRequests).map(([method, perform]) => {
      const validator = declarationOf(method)?.args;
      return [method, (args, of) => perform(validator ? checkedArgs(method, validator, args) : null, of)];
    }),
  );
