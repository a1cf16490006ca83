import { createCell } from '../../../foundation/resources/cell.ts';
import type { ClientSession } from '../clientModule.ts';
import { failureCodes } from '../transport/failureCodes.ts';
import { clientRefusal } from '../transport/failures.ts';

/** The client's side of the session: who else has it can only look. */
export interface SessionControl {
  session: ClientSession;
  /** Whatever was begun for the account ends. Resolves once all of it has. */
  leaveAccount(): Promise<void>;
  /** Until then, whatever the host tells has to wait: it may be of the next account. Null while none is being left. */
  leaving(): Promise<void> | null;
  enterAccount(slot: string | null): void;
  dispose(): void;
}

export function createSession(): SessionControl {
  const accountSlot = createCell<string | null>(null, { name: 'account-slot' });
  let scope = new AbortController();
  let leaving: Promise<void> | null = null;
  let isDisposed = false;
  /** An expected end, which nobody reports for the next account. */
  const end = () => scope.abort(clientRefusal(failureCodes.accountChanged, 'The account changed.'));
  return {
    session: {
      get isDisposed() {
        return isDisposed;
      },
      accountSlot,
      accountScope: () => scope.signal,
    },
    leaving: () => leaving,
    leaveAccount() {
      end();
      leaving ??= nextTask();
      return leaving;
    },
    enterAccount(slot) {
      leaving = null;
      scope = new AbortController();
      accountSlot.set(slot);
    },
    dispose() {
      isDisposed = true;
      end();
    },
  };
}

/**
 * What waited for an answer has failed by now and goes on, perhaps to its next call or to taking a step back. That has to
 * fail too before calls are for the next account. A task begins only when nothing is left that can go on at once.
 */
const nextTask = () =>
  new Promise<void>((resolve) => {
    const { port1, port2 } = new MessageChannel();
    port1.onmessage = () => {
      port1.close();
      resolve();
    };
    port2.postMessage(null);
  });
