import { invariant } from '../../foundation/errors/invariant.ts';
import type { Texts } from '../../foundation/messages/texts.ts';
import { type AccountScope, accountScopeOfPrincipal } from '../../foundation/model/accounts/accountScope.ts';
import type { AuthStatus } from '../../contracts/host/authStatus.ts';
import { TambAuthSignInRequiredError } from './auth/authErrors.ts';
import { AccountChangedFailure, backendAccessForSlot } from './backend/accountClients.ts';
import type { BackendAccess } from './backend/backendAccess.ts';

/** Who is signed in, for work that must not reach or show another account. */
export interface SignedInAccount {
  /** Status of an account that may be used on this computer. */
  getStatus(): Promise<AuthStatus>;
  /** Undefined while nobody is signed in. */
  readSlot(): Promise<string | undefined>;
  /** Fails with one of the texts when nobody is signed in, or somebody else. */
  requireSlot(signInText: string, expected?: { scope: AccountScope; changedText: string }): Promise<string>;
  /** Fails while nobody is signed in, and when another account has come before the answer. */
  read<T>(reading: AccountReading<T>): Promise<T>;
  /** The same, but null while nobody is signed in. */
  readIfSignedIn<T>(reading: AccountReading<T>): Promise<T | null>;
}

/** Gets an access that is good for the one account. */
type AccountReading<T> = (access: BackendAccess, accountSlot: string) => Promise<T>;

export function createSignedInAccount({
  getStatus,
  access,
  texts,
}: {
  getStatus(): Promise<AuthStatus>;
  access: BackendAccess;
  texts: Texts;
}): SignedInAccount {
  const readSlot = async () => {
    const status = await getStatus();
    return status.kind === 'logged-in' ? status.authId : undefined;
  };
  const readAs = async <T>(slot: string, reading: AccountReading<T>): Promise<T> => {
    const answer = await reading(backendAccessForSlot(access, slot), slot);
    if ((await readSlot()) === slot) return answer;
    throw new AccountChangedFailure('The account changed before the answer came.');
  };
  return {
    getStatus,
    readSlot,
    async requireSlot(signInText, expected) {
      const slot = await readSlot();
      invariant(slot !== undefined, signInText);
      if (expected)
        invariant(accountScopeOfPrincipal({ principal: slot }) === expected.scope, expected.changedText);
      return slot;
    },
    async read(reading) {
      const slot = await readSlot();
      if (slot === undefined) throw new TambAuthSignInRequiredError(texts);
      return readAs(slot, reading);
    },
    async readIfSignedIn(reading) {
      const slot = await readSlot();
      return slot === undefined ? null : readAs(slot, reading);
    },
  };
}
