import { createCell } from '../../../foundation/resources/cell.ts';
import type { ClientSession } from '../clientModule.ts';
import { failureCodes } from '../transport/failureCodes.ts';
import { clientRefusal } from '../transport/failures.ts';

/** The client's control of the session. Everybody else can only read it. */
export interface SessionControl {
  session: ClientSession;
  /** Whatever was begun for the account ends. Resolves once all of it has. */
  leaveAccount(): Promise<void>;
  /**
   * Until this resolves, whatever the host tells has to wait: it may be of the next account. Null while no account is
   * being left.
   */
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
 * Calls that waited for an answer have failed by now, and their callers go on, perhaps to the next call or to undoing a
 * step. That has to fail too before calls are for the next account. A new task begins only when nothing is left that
 * can go on at once.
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
