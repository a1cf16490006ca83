import { reportDesktopEdgeFailure } from '../../../foundation/errors/edgeFailures.ts';
import { createLocalFilesKey, isLocalFilesKey } from '../../../foundation/durable/localAesGcm.ts';
import { LOCAL_FILES_KEY_SECRET } from '../../../main-core/secrets/secretNames.ts';
import type { SecretStorage } from '../../../main-core/secrets/secretStorage.ts';

type Secrets = Pick<SecretStorage, 'waitForEncryptedStorage' | 'readSecret' | 'writeSecret'>;

/** Two keys made at once would leave one caller with a key that nobody keeps. */
const running = new WeakMap<Secrets, Promise<string | null>>();

/** The key under which the local execution daemon keeps its files. Null when none can be made: files then stay plain. */
export function readOrCreateLocalFilesKey(secrets: Secrets): Promise<string | null> {
  const reading =
    running.get(secrets) ??
    readOrCreate(secrets)
      .catch(() => null)
      .finally(() => running.delete(secrets));
  running.set(secrets, reading);
  return reading;
}

async function readOrCreate(secrets: Secrets): Promise<string | null> {
  // Without a keyring the key ends with the app, as does the sign-in that the files are made for.
  await secrets.waitForEncryptedStorage();
  const stored = await secrets.readSecret(LOCAL_FILES_KEY_SECRET).catch(reportedAs('read'));
  if (stored && isLocalFilesKey(stored)) return stored;
  const key = createLocalFilesKey();
  await secrets.writeSecret(LOCAL_FILES_KEY_SECRET, key).catch(reportedAs('write'));
  return key;
}

const reportedAs = (leg: string) => (failure: unknown) => {
  reportDesktopEdgeFailure('secret-store', leg, failure);
  throw failure;
};
