import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { createRuntimeDouble } from '../../../desktop-runtime/double/runtimeDouble.ts';
import { createSecretStorage } from '../../../main-core/secrets/secretStorage.ts';
import { readOrCreateLocalFilesKey } from './localFilesKey.ts';

test('the key for local files is made once, and one that can’t be opened isn’t lost', async () => {
  const dataFolder = mkdtempSync(join(tmpdir(), 'local-files-key-'));
  onTestFinished(() => rmSync(dataFolder, { recursive: true }));
  const keyring = (secretService: 'available' | 'missing' = 'available') =>
    createRuntimeDouble({ world: { secretService } }).runtime.secrets;
  const start = (secrets = keyring()) => createSecretStorage({ dataFolder, secrets });
  const read = () => JSON.parse(readFileSync(join(dataFolder, 'secrets.json'), 'utf8'));

  const secrets = keyring();
  const storage = start(secrets);
  const [key, same] = await Promise.all([
    readOrCreateLocalFilesKey(storage),
    readOrCreateLocalFilesKey(storage),
  ]);
  expect(same).toBe(key);
  expect(await readOrCreateLocalFilesKey(start(secrets))).toBe(key);

  const stored = read();
  // Without a keyring, a key lasts only as long as the app runs.
  const locked = start(keyring('missing'));
  const passing = await readOrCreateLocalFilesKey(locked);
  expect(passing).toBeTypeOf('string');
  expect(await readOrCreateLocalFilesKey(locked)).toBe(passing);
  expect(read()).toEqual(stored);

  // The desktop's keyring was made anew.
  expect(await readOrCreateLocalFilesKey(start())).not.toBe(key);
  expect(Object.values(read())).toContain(stored['local-files-key']);
});
