import { reportDesktopEdgeFailure } from '../../../foundation/errors/edgeFailures.ts';
import { createLocalFilesKey, isLocalFilesKey } from '../../../foundation/durable/localAesGcm.ts';
import { LOCAL_FILES_KEY_SECRET } from '../../../main-core/secrets/secretNames.ts';
import type { SecretStorage } from '../../../main-core/secrets/secretStorage.ts';

type Secrets = Pick<SecretStorage, 'waitForEncryptedStorage' | 'readSecret' | 'writeSecret'>;

/** Two keys made at once would leave one caller with a key that nobody keeps. */
const running = new WeakMap<Secrets, Promise<string | null>>();

/** The key under which the local execution daemon keeps its files. Null when it can't be kept: files then stay plain. */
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
  // A key that ends with the process would make the files of today unreadable tomorrow.
  if (!(await secrets.waitForEncryptedStorage())) return null;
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
