import { reportDesktopEdgeFailure } from '../../../../foundation/errors/edgeFailures.ts';
import { errorMessage } from '../../../../foundation/errors/errorText.ts';
import {
  type AccountScope,
  accountScopeOfPrincipal,
  accountScopeOfToken,
} from '../../../../foundation/model/accounts/accountScope.ts';
import { createRetryPolicy, RetryExhaustedError } from '../../../../foundation/timing/retry.ts';
import type { AuthStatus, SignedInStatus } from '../../../../contracts/host/authStatus.ts';
import type { BackendAccess } from '../../backend/backendAccess.ts';
import type { AuthContext } from '../authContext.ts';
import { TambAuthOperationSupersededError } from '../authErrors.ts';

export type MivrenProfile = Omit<SignedInStatus, 'kind' | 'authId' | 'profileReady'>;

/** Good for one account only: once another one is active, every call with them fails. */
export type AccountCredentials = Pick<BackendAccess, 'getAccessToken' | 'getTeamId'>;

export type FetchProfile = (credentials: AccountCredentials) => Promise<MivrenProfile>;

export interface Profiles {
  /** Takes over the profile of an earlier run, to have a name to show at once. */
  seedSavedProfile(authId: string): Promise<void>;
  /** Reads the profile from the backend, with retries, and publishes the status when it is there. */
  settle(authId: string): void;
  withProfile(status: AuthStatus): AuthStatus;
  /** Takes over what the user has just changed. */
  change(authId: string, changes: Pick<MivrenProfile, 'displayName' | 'profilePictureUrl'>): void;
  credentialsOf(scope: AccountScope): AccountCredentials;
  clear(): void;
}

const UNREAD = 'mivren-profile-unread';

export function createProfiles(
  context: Pick<AuthContext, 'secrets' | 'session' | 'clock' | 'publishCurrent'>,
  deps: {
    getAccessToken: AccountCredentials['getAccessToken'];
    getTeamId: (scope: AccountScope) => Promise<number | undefined>;
    fetchProfile: FetchProfile | undefined;
  },
): Profiles {
  const { secrets, session } = context;
  const fetched = new Map<string, MivrenProfile>();
  const saved = new Map<string, MivrenProfile>();
  const settling = new Map<string, { turn: number; abort: AbortController }>();
  const retries = createRetryPolicy({
    name: 'mivren-auth-profile-fetch',
    maxAttempts: 5,
    initialDelayMs: 2000,
    maxDelayMs: 16_000,
    shouldRetry: (failure) => errorMessage(failure) === UNREAD,
    clock: context.clock,
  });

  const credentialsOf = (scope: AccountScope): AccountCredentials => ({
    async getAccessToken(options) {
      const accessToken = await deps.getAccessToken(options);
      if (accountScopeOfToken({ accessToken }) !== scope) throw new TambAuthOperationSupersededError();
      return accessToken;
    },
    getTeamId: () => deps.getTeamId(scope),
  });

  const storeKnownAccountProfile = (authId: string, profile: MivrenProfile) => {
    const { email, displayName: name, profilePictureUrl: avatar } = profile;
    const known = { ...(email && { email }), ...(name && { name }), ...(avatar && { avatar }) };
    secrets
      .updateKnownAccountProfile(accountScopeOfPrincipal({ principal: authId }), known)
      .catch((error: unknown) => reportDesktopEdgeFailure('mivren-auth', 'saved-accounts-write', error));
  };

  const readProfile = async (authId: string, signal: AbortSignal) => {
    const { fetchProfile } = deps;
    if (!fetchProfile) return;
    const { turn } = session;
    const credentials = credentialsOf(accountScopeOfPrincipal({ principal: authId }));
    const profile = await retries.runWithRetry(async () => {
      try {
        return await fetchProfile(credentials);
      } catch (error) {
        if (turn !== session.turn) throw new TambAuthOperationSupersededError();
        reportDesktopEdgeFailure('mivren-auth', 'profile-fetch', error);
        throw new Error(UNREAD, { cause: error });
      }
    }, signal);
    fetched.set(authId, profile);
    storeKnownAccountProfile(authId, profile);
    if (turn === session.turn) await context.publishCurrent();
  };

  return {
    credentialsOf,
    async seedSavedProfile(authId) {
      if (fetched.has(authId) || saved.has(authId)) return;
      try {
        const { accounts } = await secrets.listSavedAccounts();
        const scope = accountScopeOfPrincipal({ principal: authId });
        const { email, name, avatar } = accounts.find(({ id }) => id === scope) ?? {};
        saved.set(authId, {
          ...(email && { email }),
          ...(name && { displayName: name }),
          ...(avatar && { profilePictureUrl: avatar }),
        });
      } catch (error) {
        reportDesktopEdgeFailure('mivren-auth', 'saved-accounts-read', error);
      }
    },
    settle(authId) {
      const running = settling.get(authId);
      const { turn } = session;
      if (fetched.has(authId) || running?.turn === turn) return;
      running?.abort.abort();
      const abort = new AbortController();
      settling.set(authId, { turn, abort });
      readProfile(authId, abort.signal)
        .catch((error: unknown) => {
          const isExpected =
            abort.signal.aborted ||
            error instanceof RetryExhaustedError ||
            error instanceof TambAuthOperationSupersededError;
          if (!isExpected) reportDesktopEdgeFailure('mivren-auth', 'auth-status-read', error);
        })
        .finally(() => {
          if (settling.get(authId)?.abort === abort) settling.delete(authId);
        });
    },
    withProfile(status) {
      if (status.kind !== 'logged-in' || status.authId === undefined) return status;
      const profile = fetched.get(status.authId) ?? saved.get(status.authId);
      return { ...profile, ...status, profileReady: fetched.has(status.authId) };
    },
    change(authId, changes) {
      const known = fetched.has(authId) ? fetched : saved;
      // A profile that is being read right now may still hold what was there before.
      settling.get(authId)?.abort.abort();
      settling.delete(authId);
      const profile = { ...known.get(authId), ...changes };
      known.set(authId, profile);
      storeKnownAccountProfile(authId, profile);
    },
    clear() {
      for (const { abort } of settling.values()) abort.abort();
      for (const map of [fetched, saved, settling]) map.clear();
    },
  };
}
