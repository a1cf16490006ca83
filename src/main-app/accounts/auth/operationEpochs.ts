import { TambAuthOperationSupersededError } from './authErrors.ts';

export interface LoginOperation {
  epoch: number;
  /** Also aborted when the user gives the sign-in up, which leaves the epoch as it is. */
  signal: AbortSignal;
}

/**
 * Counts the operations that change who is signed in. Each ends the sign-in before it, and whatever began under an
 * earlier number gives way.
 */
export interface OperationEpochs {
  current(): number;
  advance(): number;
  isCurrent(epoch: number): boolean;
  assertCurrent(epoch: number): void;
  beginLogin(): LoginOperation;
  /** False when another sign-in has begun since. */
  endLogin(epoch: number): boolean;
  abortLogin(): void;
  isOwnedByLogin(epoch: number): boolean;
}

export function createOperationEpochs(): OperationEpochs {
  let current = 0;
  let login: { epoch: number; abort: AbortController } | null = null;

  const abortLogin = () => login?.abort.abort();
  const advance = () => {
    abortLogin();
    return ++current;
  };
  const isCurrent = (epoch: number) => epoch === current;
  return {
    current: () => current,
    advance,
    isCurrent,
    assertCurrent(epoch) {
      if (!isCurrent(epoch)) throw new TambAuthOperationSupersededError();
    },
    beginLogin() {
      const abort = new AbortController();
      login = { epoch: advance(), abort };
      return { epoch: login.epoch, signal: abort.signal };
    },
    endLogin(epoch) {
      if (login?.epoch !== epoch) return false;
      login = null;
      return true;
    },
    abortLogin,
    isOwnedByLogin: (epoch) => isCurrent(epoch) && login?.epoch === epoch,
  };
}
