import { elapsedMs } from '../../../../foundation/clock.ts';
import { shouldRefreshAccessToken } from '../../../../foundation/model/accounts/accountScope.ts';
import type { CredentialPair } from '../../../../main-core/secrets/secretStorage.ts';
import type { AuthContext } from '../authContext.ts';
import { TambAuthOperationSupersededError, TambAuthSignInRequiredError } from '../authErrors.ts';
import type { RefreshAccessToken } from './tokenRefresh.ts';

export interface AccessTokens {
  /** The token is that of the account signed in at the time of the call. Fails when that changes on the way. */
  getValidMivrenAccessToken(): Promise<string>;
  /** For a token that the backend has refused although it seemed valid. */
  noteUnauthenticatedResponse(refused: { accessToken: string }): Promise<void>;
}

/** A backend that refuses even new tokens isn't asked for another one with every call. */
const RECOVERY_PAUSE_MS = 60_000;

export function createAccessTokens(context: AuthContext, refresh: RefreshAccessToken): AccessTokens {
  const { clock, session, stored, texts, mutateCredentials } = context;
  let recoveredAt = Number.NEGATIVE_INFINITY;
  let newest: { accessToken: string; arrivedAtMs: number } | undefined;

  const refreshNow = async (pair: CredentialPair) => {
    const refreshed = await refresh({ pair });
    const { accessToken } = refreshed;
    // Several calls may have waited for this token. Only the first notes its arrival.
    if (newest?.accessToken !== accessToken) newest = { accessToken, arrivedAtMs: clock.now() };
    return refreshed;
  };
  const isDue = ({ accessToken }: CredentialPair) =>
    shouldRefreshAccessToken(
      accessToken,
      clock.now(),
      newest?.accessToken === accessToken ? newest.arrivedAtMs : undefined,
    );

  return {
    async getValidMivrenAccessToken() {
      const { turn } = session;
      const pair = session.signedOut ? null : await mutateCredentials(stored.readActive);
      if (!pair || turn !== session.turn) throw new TambAuthSignInRequiredError(texts);
      if (!isDue(pair)) return pair.accessToken;
      const { accessToken, isActive } = await refreshNow(pair);
      if (!isActive) throw new TambAuthOperationSupersededError();
      return accessToken;
    },
    async noteUnauthenticatedResponse({ accessToken }) {
      const { turn } = session;
      const pair = session.signedOut ? null : await mutateCredentials(stored.readActive);
      if (pair?.accessToken !== accessToken || turn !== session.turn) return;
      if (elapsedMs(recoveredAt, clock.monotonicNow()) < RECOVERY_PAUSE_MS) return;
      await refreshNow(pair);
      recoveredAt = clock.monotonicNow();
    },
  };
}
