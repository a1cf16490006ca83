import { lazy } from '../../../../foundation/lazy.ts';
import type { SecretStorage } from '../../../../main-core/secrets/secretStorage.ts';

/** Knows whether the keyring has answered yet. Until then, missing credentials mean nothing. */
export interface SecureStorage {
  settle(): Promise<unknown>;
  /** Given whether the keyring was open when the credentials were looked for. */
  meaningOfMissing(wasAvailable: boolean): 'wait' | 'read-again' | 'signed-out';
}

export function watchSecureStorage(secrets: SecretStorage): SecureStorage {
  let isSettled = false;
  return {
    settle: lazy(() =>
      secrets.waitForEncryptedStorage().finally(() => {
        isSettled = true;
      }),
    ),
    meaningOfMissing(wasAvailable) {
      if (!isSettled) return 'wait';
      return !wasAvailable && secrets.isEncryptedStorageAvailable() ? 'read-again' : 'signed-out';
    },
  };
}
