import { decodeJwt } from 'jose/jwt/decode';
import { attemptSync } from '../../../foundation/attemptSync.ts';
import { reportDesktopEdgeFailure } from '../../../foundation/errors/edgeFailures.ts';
import { lazy } from '../../../foundation/lazy.ts';
import type { AuthStatus, SignedInStatus } from '../../../contracts/host/authStatus.ts';
import type { AuthContext } from './authContext.ts';
import type { Profiles } from './profiles/profiles.ts';

/** Each change of the account may cost a pass. */
const MOST_PASSES = 5;

/** Tells who is signed in by the stored credentials. */
export function createStatusReader(
  context: AuthContext,
  profiles: Pick<Profiles, 'seedSavedProfile' | 'withProfile' | 'settle'>,
): () => Promise<AuthStatus> {
  const { secrets, secureStorage, session, epoch, stored, mutateCredentials } = context;

  const publishUnlessSigningIn = () => {
    // A sign-in that has begun meanwhile reports its own outcome.
    const isSigningIn = epoch.isOwnedByLogin(epoch.current()) && context.published()?.kind === 'logging-in';
    if (!isSigningIn) context.publishSoon();
  };
  /** Publishes the status once it has settled, for pages that were told to wait. */
  const publishWhenSettled = lazy(async () => {
    await secureStorage
      .settle()
      .catch((error: unknown) => reportDesktopEdgeFailure('mivren-auth', 'secure-storage-settle', error));
    publishUnlessSigningIn();
    if (secrets.isEncryptedStorageAvailable()) return;
    // Nobody was there to answer the keyring's question. Once it is answered, the user is signed in after all.
    await secrets.whenEncryptedStorageOpens();
    publishUnlessSigningIn();
  });

  return async () => {
    for (let pass = 0; pass < MOST_PASSES; pass++) {
      if (session.signedOut) return session.signedOut;
      const { turn } = session;
      const wasAvailable = secrets.isEncryptedStorageAvailable();
      const pair = await mutateCredentials(stored.readActive);
      if (turn !== session.turn) continue;
      if (!pair) {
        const meaning = secureStorage.meaningOfMissing(wasAvailable);
        if (meaning === 'read-again') continue;
        if (meaning === 'signed-out') return { kind: 'logged-out' };
        // The user may take long over the keyring's question, whose answer changes nothing where nothing is stored.
        if ((await secrets.readAccessTokenSecret()).kind === 'absent') return { kind: 'logged-out' };
        void publishWhenSettled();
        return { kind: 'logging-in' };
      }
      const status = statusOfToken(pair.accessToken);
      const { authId } = status;
      if (authId !== undefined) await profiles.seedSavedProfile(authId);
      if (turn !== session.turn) continue;
      if (authId !== undefined) profiles.settle(authId);
      return profiles.withProfile(status);
    }
    return session.signedOut ?? { kind: 'logging-in' };
  };
}

function statusOfToken(accessToken: string): SignedInStatus {
  const claims = attemptSync(() => decodeJwt(accessToken));
  const { sub, email } = claims.ok ? claims.value : {};
  return {
    kind: 'logged-in',
    ...(sub && { authId: sub }),
    ...(typeof email === 'string' && { email }),
    profileReady: false,
  };
}
