import { reportDesktopEdgeFailure } from '../../../foundation/errors/edgeFailures.ts';
import type { AccountScope } from '../../../foundation/model/accounts/accountScope.ts';
import type { AuthStatus } from '../../../contracts/host/authStatus.ts';
import type { AuthContext } from './authContext.ts';
import {
  SignInPolicyViolationError,
  TambAuthOperationSupersededError,
  TambAuthSavedSignInMissingError,
  TambAuthSignInExpiredError,
} from './authErrors.ts';
import type { RefreshAccessToken } from './credentials/tokenRefresh.ts';
import type { LoginAttempts } from './login/loginAttempts.ts';
import type { QuavIdentity } from './quav/quavIdentity.ts';

export type SwitchToSavedAccount = (scope: AccountScope) => Promise<AuthStatus>;

const MOST_TRIES = 2;

/**
 * The saved account first proves that its session still holds. Until then the other one stays signed in: its pages
 * are open, and what they send must go out as the account that they show.
 */
export function createSwitchAccount(
  context: AuthContext,
  deps: { attempts: LoginAttempts; refresh: RefreshAccessToken; quav: QuavIdentity },
): SwitchToSavedAccount {
  const { secrets, epoch, stored, texts, mutateCredentials } = context;
  const readSaved = (scope: AccountScope) =>
    mutateCredentials(() => secrets.readMivrenAuthTokensForAccount(scope));

  const prove = async (scope: AccountScope, operation: number): Promise<void> => {
    for (let tries = 0; tries < MOST_TRIES; tries++) {
      const pair = await readSaved(scope);
      if (!pair || !epoch.isCurrent(operation)) return;
      try {
        await deps.refresh({ pair, refusalBehavior: 'revoke-target-only' });
        return;
      } catch (error) {
        if (error instanceof SignInPolicyViolationError || error instanceof TambAuthSignInExpiredError)
          throw error;
        // Another refresh was faster, so there are newer credentials to try.
        if (error instanceof TambAuthOperationSupersededError) continue;
        // The stored token may do for a while, and the account can be shown offline.
        reportDesktopEdgeFailure('mivren-auth', 'refresh', error);
        return;
      }
    }
  };

  return async (scope) => {
    await context.secureStorage.settle();
    if (!(await readSaved(scope))) throw new TambAuthSavedSignInMissingError(texts);
    const activeScope = deps.quav.active() ? null : await mutateCredentials(stored.readActiveScope);
    if (activeScope === scope) return context.getStatus();

    return deps.attempts.run(async ({ epoch: operation }) => {
      const isCurrent = () => epoch.isCurrent(operation);
      await prove(scope, operation);
      if (isCurrent()) await deps.quav.clear();
      const isSwitched = await mutateCredentials(async () => {
        const pair = await secrets.readMivrenAuthTokensForAccount(scope);
        return pair !== undefined && isCurrent() && stored.replaceActive({ pair }, isCurrent);
      });
      return isSwitched ? context.publishCurrent() : context.getStatus();
    });
  };
}
