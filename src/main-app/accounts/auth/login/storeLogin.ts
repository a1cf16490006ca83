import { reportDesktopEdgeFailure } from '../../../../foundation/errors/edgeFailures.ts';
import type { AuthStatus } from '../../../../contracts/host/authStatus.ts';
import type { AuthContext } from '../authContext.ts';
import type { QuavIdentity } from '../quav/quavIdentity.ts';
import { reportSessionEvent } from '../reports/sessionEvents.ts';
import type { LoginResult } from './loginResult.ts';

/** Makes the account from a sign-in the active one. Null when a newer operation has begun. */
export type StoreLogin = (result: LoginResult, operation: number) => Promise<AuthStatus | null>;

export function createStoreLogin(context: AuthContext, quav: QuavIdentity): StoreLogin {
  const { secrets, secureStorage, epoch, stored, telemetry, mutateCredentials } = context;
  let isUnavailabilityReported = false;

  const reportUnavailableSecrets = (accessToken: string) => {
    if (isUnavailabilityReported || secrets.isEncryptedStorageAvailable()) return;
    isUnavailabilityReported = true;
    reportSessionEvent(telemetry, { kind: 'keychain_unavailable' }, accessToken);
  };

  return async (result, operation) => {
    // The user may take long over the keyring's question, and nobody else should wait for it.
    await secureStorage
      .settle()
      .catch((error: unknown) => reportDesktopEdgeFailure('mivren-auth', 'secure-storage-settle', error));
    if (result.kind === 'quav') return quav.accept(result.identity, operation);

    const { credentials } = result;
    const isCurrent = () => epoch.isCurrent(operation);
    if (isCurrent()) await quav.clear();
    const isStored = await mutateCredentials(
      async () => isCurrent() && stored.replaceActive(credentials, isCurrent),
    );
    if (!isStored) return null;
    reportUnavailableSecrets(credentials.pair.accessToken);
    return context.publishCurrent();
  };
}
