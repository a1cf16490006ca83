import type { Clock } from '../../../../foundation/clock.ts';
import { accountScopeOfToken } from '../../../../foundation/model/accounts/accountScope.ts';
import { createDeadlinePolicy } from '../../../../foundation/timing/deadline.ts';
import type { CredentialPair } from '../../../../main-core/secrets/secretStorage.ts';
import { authPaths } from '../../../../contracts/host/backendWire.ts';
import { isPolicyRefusal, parseCredentialPair, postAuth } from '../authRequest.ts';

/** Failures that don't end the session: the refresh is tried again later. */
export type RefreshFailure =
  | { kind: 'network'; error: unknown }
  | { kind: 'http'; httpStatus: number }
  | { kind: 'malformed' }
  | { kind: 'policy-violation' };

export type RefreshAnswer =
  { kind: 'refreshed'; pair: CredentialPair } | { kind: 'refused' } | RefreshFailure;

/** Long, since a lost answer loses the session: the old refresh token is dead by then. */
const REFRESH_TIMEOUT_MS = 60_000;

export function createRefreshRequest(deps: {
  backendUrl: () => string;
  fetch: typeof globalThis.fetch;
  signInHeaders: () => Promise<Record<string, string>>;
  clock: Clock;
}): (pair: CredentialPair) => Promise<RefreshAnswer> {
  const deadline = createDeadlinePolicy({
    name: 'mivren-auth-refresh',
    timeoutMs: REFRESH_TIMEOUT_MS,
    clock: deps.clock,
  });

  return async (pair) => {
    const headers = await deps.signInHeaders();
    const body = { refreshToken: pair.refreshToken };
    const send = (signal: AbortSignal) =>
      postAuth(deps.fetch, {
        backendUrl: deps.backendUrl(),
        path: authPaths.refresh,
        body,
        headers,
        signal,
      });
    try {
      const answer = await deadline.run(send);
      if (answer.status === 401) return { kind: 'refused' };
      if (isPolicyRefusal(answer)) return { kind: 'policy-violation' };
      if (!answer.isOk) return { kind: 'http', httpStatus: answer.status };
      const next = parseCredentialPair(answer.body);
      // Another account's tokens would sign the user in as somebody else.
      const isSameAccount = next && accountScopeOfToken(next) === accountScopeOfToken(pair);
      return isSameAccount ? { kind: 'refreshed', pair: next } : { kind: 'malformed' };
    } catch (error) {
      return { kind: 'network', error };
    }
  };
}
