import { createCell } from '../../../foundation/resources/cell.ts';
import type { ClientSession } from '../clientModule.ts';
import { failureCodes } from '../transport/failureCodes.ts';
import { clientRefusal } from '../transport/failures.ts';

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
      // An expected end, which nobody reports for the next account.
      scope.abort(clientRefusal(failureCodes.accountChanged, 'The account changed.'));
      scope = new AbortController();
    },
    enterAccount: (slot) => accountSlot.set(slot),
    dispose() {
      isDisposed = true;
      scope.abort();
    },
  };
}
