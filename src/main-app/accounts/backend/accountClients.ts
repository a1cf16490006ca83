import { TambDomainError } from '../../../foundation/errors/domainError.ts';
import { reportDesktopEdgeFailure } from '../../../foundation/errors/edgeFailures.ts';
import {
  type AccountScope,
  accountScopeOfPrincipal,
  accountScopeOfToken,
} from '../../../foundation/model/accounts/accountScope.ts';
import { TambAuthOperationSupersededError } from '../auth/authErrors.ts';
import type { TambMivrenAuthService } from '../auth/authService.ts';
import type { BackendAccess } from './backendAccess.ts';
import type { BackendClientDeps } from './backendClient.ts';
import { runWithoutCaller, scopeOfCaller } from './callers.ts';

/** Another account has signed in during work that was begun for this one. */
export class AccountChangedFailure extends TambDomainError {
  override name = 'AccountChangedFailure';
  override readonly isExpected = true;

  constructor(message = 'The account changed before the call was sent.', options?: ErrorOptions) {
    super(message, options);
  }
}

export type CallSignIn = Pick<
  TambMivrenAuthService,
  | 'getValidAccessToken'
  | 'getSelectedTeamId'
  | 'getSelectedTeamIdForAccountScope'
  | 'noteUnauthenticatedResponse'
>;

export interface AccountFacts extends Pick<BackendClientDeps, 'backend' | 'fetch' | 'getMachineId'> {
  featureGateOverrides: ReadonlyMap<string, boolean>;
  ensureMivrenAuthService(): Promise<CallSignIn>;
}

/**
 * Calls go out as whoever is signed in at that time, and for a page's call as the account that the page shows. Other work
 * for one account uses `backendAccessForSlot`.
 */
export function accountBackendClientDeps(
  { ensureMivrenAuthService, ...facts }: AccountFacts,
  overrides?: Partial<BackendClientDeps>,
): BackendClientDeps {
  const access: BackendClientDeps = {
    ...facts,
    getAccessToken: async ({ backendUrl }) =>
      (await ensureMivrenAuthService()).getValidAccessToken({ backendUrl }),
    async getTeamId({ expectedAccountScope } = {}) {
      const auth = await ensureMivrenAuthService();
      if (!expectedAccountScope) return auth.getSelectedTeamId();
      const teamId = await auth.getSelectedTeamIdForAccountScope(expectedAccountScope);
      // A call without its team would change what is the user's own, so the account must still be signed in.
      if (teamId === undefined) requireScope(await auth.getValidAccessToken(), expectedAccountScope);
      return teamId;
    },
    onUnauthenticatedResponse(refused) {
      runWithoutCaller(() => {
        ensureMivrenAuthService()
          .then((auth) => auth.noteUnauthenticatedResponse(refused))
          .catch((error: unknown) =>
            reportDesktopEdgeFailure('mivren-auth', 'unauthenticated-recovery', error),
          );
      });
    },
    ...overrides,
  };
  const asCaller = () => {
    const scope = scopeOfCaller();
    return scope ? backendAccessForScope(access, scope) : access;
  };
  return {
    ...access,
    getAccessToken: (options) => asCaller().getAccessToken(options),
    getTeamId: (options) => (options?.expectedAccountScope ? access : asCaller()).getTeamId(options),
  };
}

/** Good for one account only: once another one is signed in, every call fails before it is sent. */
export const backendAccessForSlot = (
  access: BackendAccess,
  accountSlot: string,
  failureText?: string,
): BackendAccess =>
  backendAccessForScope(access, accountScopeOfPrincipal({ principal: accountSlot }), failureText);

export function backendAccessForScope(
  access: BackendAccess,
  scope: AccountScope,
  failureText?: string,
): BackendAccess {
  const asScope = <T>(read: Promise<T>): Promise<T> =>
    read.catch((error: unknown) => {
      if (!(error instanceof TambAuthOperationSupersededError)) throw error;
      throw new AccountChangedFailure(failureText, { cause: error });
    });
  return {
    ...access,
    async getAccessToken(options) {
      const accessToken = await asScope(access.getAccessToken(options));
      requireScope(accessToken, scope, failureText);
      return accessToken;
    },
    getTeamId: () => asScope(access.getTeamId({ expectedAccountScope: scope })),
  };
}

function requireScope(accessToken: string, scope: AccountScope, failureText?: string): void {
  if (accountScopeOfToken({ accessToken }) !== scope) throw new AccountChangedFailure(failureText);
}
