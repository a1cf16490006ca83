import { AsyncLocalStorage } from 'node:async_hooks';
import {
  type AccountScope,
  accountScopeOfPrincipal,
} from '../../../foundation/model/accounts/accountScope.ts';

const callers = new AsyncLocalStorage<{ scope: AccountScope; isAnswered: boolean }>();

/**
 * Answers a call for one account: all that it asks of the backend and the box, however late, goes out as that account or
 * fails.
 */
export async function runForCaller<T>(accountSlot: string, run: () => Promise<T>): Promise<T> {
  const caller = { scope: accountScopeOfPrincipal({ principal: accountSlot }), isAnswered: false };
  try {
    return await callers.run(caller, run);
  } finally {
    caller.isAnswered = true;
  }
}

/**
 * The account of the call that is being answered here. Undefined once it is answered, even for work that it has begun.
 */
export function scopeOfCaller(): AccountScope | undefined {
  const caller = callers.getStore();
  return caller?.isAnswered === false ? caller.scope : undefined;
}

/** For work that a call only sets off, such as the end of a sign-in, after which somebody else may be there. */
export const runWithoutCaller = (run: () => void): void => callers.exit(run);
