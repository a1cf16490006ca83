import type { AuthStatus } from '../../contracts/host/authStatus.ts';
import { ACCOUNT_CHANGED } from '../../contracts/host/persistedSlices.ts';
import { EdgeCallFailure } from '../../foundation/edge/edgeCallFailure.ts';
import { TambAuthSignInRequiredError } from '../accounts/auth/authErrors.ts';
import { AccountChangedFailure } from '../accounts/backend/accountClients.ts';
import { runForCaller } from '../accounts/backend/callers.ts';
import type { EdgeSenderFacts } from './callerFacts.ts';

/**
 * Runs a call that acts for whoever is signed in. After a switch of accounts, a page shows the old one for a moment: what
 * is pressed there must neither pay, grant nor store anything as the new one.
 */
export type RunForShownAccount = <T>(caller: EdgeSenderFacts, run: () => Promise<T>) => Promise<T>;

export const createShownAccountCheck =
  (getStatus: () => Promise<AuthStatus>): RunForShownAccount =>
  async ({ shownAccount }, run) => {
    // A page that shows no account yet can't have mistaken one for another.
    if (shownAccount === null) return run();
    const status = await getStatus();
    if (status.kind === 'logged-in' && status.authId !== shownAccount) throw accountChanged();
    try {
      return await runForCaller(shownAccount, run);
    } catch (error) {
      const hasLeft = error instanceof AccountChangedFailure || error instanceof TambAuthSignInRequiredError;
      throw hasLeft ? accountChanged() : error;
    }
  };

const accountChanged = () =>
  new EdgeCallFailure({ code: ACCOUNT_CHANGED, detail: 'The page showed an account that isn’t signed in.' });
