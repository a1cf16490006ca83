import { createCell } from '../../../foundation/resources/cell.ts';
import type { ClientSession } from '../clientModule.ts';

/** The client's side of the session: who else has it can only look. */
export interface SessionControl {
  session: ClientSession;
  /** Whatever was begun for the account is over. */
  leaveAccount(): void;
  enterAccount(slot: string | null): void;
  dispose(): void;
}

export function createSession(): SessionControl {
  const accountSlot = createCell<string | null>(null, { name: 'account-slot' });
  let scope = new AbortController();
  let isDisposed = false;
  return {
    session: {
      get isDisposed() {
        return isDisposed;
      },
      accountSlot,
      accountScope: () => scope.signal,
    },
    leaveAccount() {
      scope.abort();
      scope = new AbortController();
    },
    enterAccount: (slot) => accountSlot.set(slot),
    dispose() {
      isDisposed = true;
      scope.abort();
    },
  };
}
