import { reportDesktopEdgeFailure } from '../../../../foundation/errors/edgeFailures.ts';
import { unreachable } from '../../../../foundation/errors/unreachable.ts';
import {
  type AccountScope,
  accountScopeOfToken,
} from '../../../../foundation/model/accounts/accountScope.ts';
import type { CredentialPair } from '../../../../main-core/secrets/secretStorage.ts';
import type { AuthContext } from '../authContext.ts';
import {
  AuthNetworkError,
  SignInPolicyViolationError,
  TambAuthOperationSupersededError,
  TambAuthRefreshMalformedResponseError,
  TambAuthRefreshPausedError,
  TambAuthRefreshUnavailableError,
  TambAuthSignInExpiredError,
} from '../authErrors.ts';
import { reportSessionEvent } from '../reports/sessionEvents.ts';
import type { RefreshAnswer, RefreshFailure } from './refreshRequest.ts';
import type { RefreshStreak } from './refreshStreak.ts';

export interface Refreshed {
  accessToken: string;
  /** False for an account that is only saved, or that another has replaced meanwhile. */
  isActive: boolean;
}

export interface RefreshRequest {
  pair: CredentialPair;
  /** Who loses their credentials on a refusal: the signed-in user, or a saved account that is being switched to. */
  refusalBehavior?: 'sign-out' | 'revoke-target-only';
}

/** Calls that need the same refresh share it: a refresh token works once. */
export type RefreshAccessToken = (request: RefreshRequest) => Promise<Refreshed>;

export interface TokenRefresh {
  refresh: RefreshAccessToken;
  /** Begins no further refresh, and settles once those under way have stored what they got. */
  finish(): Promise<void>;
}

export function createTokenRefresh(
  context: AuthContext,
  deps: {
    request: (pair: CredentialPair) => Promise<RefreshAnswer>;
    streak: RefreshStreak;
    /** Signs the user out, because the session has expired. */
    expire: () => Promise<unknown>;
    proxy: string | undefined;
  },
): TokenRefresh {
  const { secrets, session, epoch, stored, texts, telemetry, mutateCredentials } = context;
  const { streak } = deps;
  const flights = new Map<string, Promise<Refreshed>>();
  /** What the backend gave for a refresh token, until it is stored. It gives nothing a second time. */
  const unstored = new Map<string, RefreshAnswer>();
  let isFinishing = false;

  /**
   * Reads the account's saved credentials and acts on them in one task, since a sign-in or another refresh may be
   * faster.
   */
  const withSaved = <T>(
    { accessToken }: CredentialPair,
    task: (saved: CredentialPair | undefined, of: { scope: AccountScope; isActive: boolean }) => Promise<T>,
  ): Promise<T> =>
    mutateCredentials(async () => {
      const scope = accountScopeOfToken({ accessToken });
      const saved = await secrets.readMivrenAuthTokensForAccount(scope);
      return task(saved, { scope, isActive: (await stored.readActiveScope()) === scope });
    });

  /**
   * The old refresh token is dead, so the new pair is kept whatever has begun since, unless the account has signed in
   * again or was signed out.
   */
  const keep = (used: CredentialPair, next: CredentialPair) =>
    withSaved(used, async (saved, { isActive }): Promise<Refreshed | null> => {
      if (saved?.refreshToken !== used.refreshToken || (isActive && session.signedOut)) return null;
      await secrets.saveMivrenAuthTokensForAccount(next);
      return { accessToken: next.accessToken, isActive };
    });

  /** Another refresh may have replaced the refused token before. */
  const findRotated = (refused: CredentialPair) =>
    withSaved(
      refused,
      async (saved, { isActive }): Promise<Refreshed | null> =>
        saved && saved.refreshToken !== refused.refreshToken
          ? { accessToken: saved.accessToken, isActive: isActive && !session.signedOut }
          : null,
    );

  const forgetSaved = (refused: CredentialPair) =>
    withSaved(refused, async (saved, { scope }) => {
      if (saved?.refreshToken === refused.refreshToken) await secrets.removeAccount(scope);
    });

  const failureError = (failure: RefreshFailure): Error => {
    switch (failure.kind) {
      case 'network':
        return new AuthNetworkError(failure.error, deps.proxy);
      case 'http':
        return new TambAuthRefreshUnavailableError(texts, failure.httpStatus);
      case 'malformed':
        return new TambAuthRefreshMalformedResponseError(texts);
      case 'policy-violation':
        return new SignInPolicyViolationError();
      default:
        return unreachable(failure);
    }
  };

  const run = async ({ pair, refusalBehavior = 'sign-out' }: RefreshRequest): Promise<Refreshed> => {
    const { turn } = session;
    const isSignedIn = refusalBehavior === 'sign-out';
    /** The streak belongs to the account that is signed in now. */
    const countsForStreak = () => isSignedIn && turn === session.turn;
    if (isSignedIn && streak.isPaused()) throw new TambAuthRefreshPausedError(texts);

    const answer = unstored.get(pair.refreshToken) ?? (await deps.request(pair));
    if (answer.kind === 'refreshed') {
      if (countsForStreak()) streak.noteSettled(answer.pair.accessToken);
      unstored.set(pair.refreshToken, answer);
      const kept = await keep(pair, answer.pair);
      unstored.delete(pair.refreshToken);
      if (!kept) throw new TambAuthOperationSupersededError();
      return kept;
    }
    if (answer.kind !== 'refused') {
      if (countsForStreak()) streak.noteFailure(answer, pair.accessToken);
      throw failureError(answer);
    }

    const rotated = await findRotated(pair);
    if (rotated) {
      if (countsForStreak()) streak.noteSettled(rotated.accessToken);
      reportSessionEvent(telemetry, { kind: 'rotation_rescued' }, rotated.accessToken);
      return rotated;
    }
    if (turn !== session.turn) throw new TambAuthOperationSupersededError();
    // A sign-in under way isn't interrupted for the account that the user may be leaving.
    const isLeftAlone = isSignedIn && epoch.isOwnedByLogin(epoch.current());
    if (!isLeftAlone)
      await (isSignedIn ? deps.expire() : forgetSaved(pair)).catch((error: unknown) =>
        reportDesktopEdgeFailure('mivren-auth', 'refresh', error),
      );
    throw new TambAuthSignInExpiredError(texts);
  };

  return {
    refresh(request) {
      const { refreshToken } = request.pair;
      const running = flights.get(refreshToken);
      if (running) return running;
      if (isFinishing) return Promise.reject(new TambAuthOperationSupersededError());
      const flight = run(request).finally(() => flights.delete(refreshToken));
      flights.set(refreshToken, flight);
      return flight;
    },
    async finish() {
      isFinishing = true;
      await Promise.allSettled(flights.values());
    },
  };
}
