import { mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { UnsecuredJWT } from 'jose';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createRuntimeDouble } from '../../desktop-runtime/double/runtimeDouble.ts';
import { accountScopeOfPrincipal } from '../../foundation/model/accounts/accountScope.ts';
import { getOrCreateMachineId } from './machineId.ts';
import { createSecretStorage } from './secretStorage.ts';

let folder: string;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'secrets-'));
  vi.spyOn(console, 'warn').mockReturnValue();
});
afterEach(() => rmSync(folder, { recursive: true }));

const path = () => join(folder, 'secrets.json');
const keyring = (secretService: 'available' | 'missing' = 'available') =>
  createRuntimeDouble({ world: { secretService } }).runtime.secrets;
/** Each one is a start of the app. */
const start = (secrets = keyring()) => createSecretStorage({ dataFolder: folder, secrets });

const tokenOf = (name: string, issue = 1) =>
  new UnsecuredJWT({ sub: name, name, jti: String(issue) }).encode();
const ada = accountScopeOfPrincipal({ principal: 'Ada' });
const bob = accountScopeOfPrincipal({ principal: 'Bob' });

async function signIn(storage: ReturnType<typeof start>, name: string, issue?: number) {
  await storage.writeSecret('access-token', tokenOf(name, issue));
  await storage.writeSecret('refresh-token', `refresh ${name}`);
}

test('saved accounts survive a restart, sealed, and one of them is active', async () => {
  const secrets = keyring();
  const first = start(secrets);
  await signIn(first, 'Ada');
  await first.writeSecret('selected-team', '7');
  await signIn(first, 'Bob');

  const next = start(secrets);
  await next.waitForEncryptedStorage();
  expect(await next.listSavedAccounts()).toEqual({
    accounts: [
      { id: ada, name: 'Ada' },
      { id: bob, name: 'Bob' },
    ],
    activeAccountId: bob,
    corrupt: false,
  });
  expect(await next.readSecret('refresh-token')).toBe('refresh Bob');
  expect(await next.readSecret('selected-team')).toBeNull();
  expect(await next.readSelectedTeamForAccount(ada)).toEqual({ kind: 'present', teamId: 7 });
  expect(await next.readMivrenAuthTokensForAccount(ada)).toEqual({
    accessToken: tokenOf('Ada'),
    refreshToken: 'refresh Ada',
  });
  const stored = readFileSync(path(), 'utf8');
  for (const secret of ['refresh Ada', tokenOf('Ada'), tokenOf('Bob')]) expect(stored).not.toContain(secret);

  await next.deleteSecret('access-token');
  await next.deleteSecret('refresh-token');
  expect(await next.listSavedAccounts()).toMatchObject({ accounts: [{ id: ada }], activeAccountId: null });
  await expect(next.writeSecret('selected-team', '7')).rejects.toThrow('requires an active saved account');
});

test('handing back an account’s tokens leaves no account active', async () => {
  const storage = start();
  await signIn(storage, 'Ada', 2);
  await storage.saveMivrenAuthTokensForAccount(
    { accessToken: tokenOf('Ada', 1), refreshToken: 'earlier' },
    { clearActive: true },
  );
  expect(await storage.readSecret('access-token')).toBeNull();
  expect(await storage.readAccessTokenSecret()).toEqual({ kind: 'absent' });
  expect(await storage.readMivrenAuthTokensForAccount(ada)).toMatchObject({ refreshToken: 'earlier' });
});

test('without a keyring, accounts last for the run and leave no trace', async () => {
  const storage = start(keyring('missing'));
  await signIn(storage, 'Ada');
  await signIn(storage, 'Bob');
  await storage.deleteSecret('refresh-token');
  expect(await storage.readSecret('access-token')).toBe(tokenOf('Bob'));
  expect(await storage.listSavedAccounts()).toMatchObject({ accounts: [{ id: ada }, { id: bob }] });
  expect(readdirSync(folder)).toEqual([]);
  expect(await start(keyring('missing')).readSecret('access-token')).toBeNull();
});

test.each([
  ['Ada', 'absent'],
  ['Bob', 'present'],
])('the token of %s in the keyring, after Ada signed out while it was missing: %s', async (name, kind) => {
  const secrets = keyring();
  await signIn(start(secrets), name);
  const storage = start(keyring('missing'));
  await signIn(storage, 'Ada', 2);
  for (const secret of ['access-token', 'refresh-token', 'selected-team']) await storage.deleteSecret(secret);
  expect(await start(secrets).readAccessTokenSecret()).toMatchObject({ kind });
});

test('a sign-in that is written before the keyring answers is saved with it', async () => {
  const secrets = keyring();
  const storage = start(secrets);
  expect(storage.isEncryptedStorageAvailable()).toBe(false);
  const writing = signIn(storage, 'Ada');
  expect(await storage.readSecret('access-token')).toBeNull();
  await writing;
  expect(await start(secrets).readAccessTokenSecret()).toEqual({ kind: 'present', value: tokenOf('Ada') });
});

test('the next read sees what another instance has written', async () => {
  const secrets = keyring();
  const [one, other] = [start(secrets), start(secrets)];
  for (const name of ['Ada', 'Bob']) {
    await signIn(one, name);
    expect(await other.readSecret('access-token')).toBe(tokenOf(name));
  }
});

test('a damaged file is kept beside the new one, and the user can sign in', async () => {
  writeFileSync(path(), '{"access-tok');
  const secrets = keyring();
  await signIn(start(secrets), 'Ada');
  expect(await start(secrets).readSecret('access-token')).toBe(tokenOf('Ada'));
  const copy = readdirSync(folder).find((name) => name.includes('.corrupt-'))!;
  expect(readFileSync(join(folder, copy), 'utf8')).toBe('{"access-tok');
});

test.each([
  ['a newer build’s file', () => writeFileSync(path(), '{"version":2}')],
  ['a file that can’t be read', () => mkdirSync(path())],
])('%s is left alone, and the session stays in memory', async (_, prepare) => {
  prepare();
  const storage = start();
  await signIn(storage, 'Ada');
  expect(await storage.readSecret('access-token')).toBe(tokenOf('Ada'));
  // A second key for the same files would make them unreadable for good.
  await expect(storage.readSecret('local-files-key')).rejects.toThrow();
  expect(readdirSync(folder)).toEqual(['secrets.json']);

  rmSync(path(), { recursive: true });
  expect(await storage.readSecret('access-token')).toBe(tokenOf('Ada'));
  expect(await start().readSecret('access-token')).toBeNull();
});

test('an unreadable list of accounts doesn’t prevent a sign-in', async () => {
  writeFileSync(path(), '{"accounts":"half a rec"}');
  const storage = start();
  await signIn(storage, 'Ada');
  await storage.saveMivrenAuthTokensForAccount({ accessToken: tokenOf('Ada', 2), refreshToken: 'second' });
  await expect(
    storage.saveMivrenAuthTokensForAccount({ accessToken: tokenOf('Bob'), refreshToken: 'other' }),
  ).rejects.toThrow('can’t be read');
  expect(await storage.readSecret('refresh-token')).toBe('second');
  expect(await storage.listSavedAccounts()).toMatchObject({ corrupt: true });
  expect(JSON.parse(readFileSync(path(), 'utf8'))).toMatchObject({ accounts: 'half a rec' });
});

test('a sign-out that can’t be written to the disk fails', async () => {
  const secrets = keyring();
  await signIn(start(secrets), 'Ada');
  rmSync(path());
  mkdirSync(path());
  await expect(start(secrets).deleteSecret('access-token')).rejects.toThrow();
});

test.each(['available', 'missing'] as const)(
  'plaintext tokens are removed from the disk: keyring %s',
  async (kind) => {
    const inClear = (value: string) => `plaintext:${Buffer.from(value).toString('base64')}`;
    writeFileSync(
      path(),
      JSON.stringify({ 'refresh-token': inClear('refresh'), 'access-token': inClear(tokenOf('Ada')) }),
    );
    const secrets = keyring(kind);
    const storage = start(secrets);
    // Until the keyring has answered, nobody knows where they could go.
    expect(await storage.readSecret('access-token')).toBe(tokenOf('Ada'));
    expect(readFileSync(path(), 'utf8')).toContain(inClear('refresh'));

    await storage.waitForEncryptedStorage();
    expect(await storage.readSecret('refresh-token')).toBe('refresh');
    expect(await storage.listSavedAccounts()).toMatchObject({ activeAccountId: ada });
    expect(readFileSync(path(), 'utf8')).not.toContain('plaintext:');

    const next = start(secrets);
    await next.waitForEncryptedStorage();
    expect(await next.readSecret('refresh-token')).toBe(kind === 'available' ? 'refresh' : null);
  },
);

test('entries of one account move into the list of accounts', async () => {
  const secrets = keyring();
  await secrets.whenSettled();
  const scoped = (value: string) => `scoped:${bob}:${Buffer.from(secrets.seal(value)).toString('base64')}`;
  writeFileSync(path(), JSON.stringify({ 'access-token': scoped('opaque'), 'selected-team': scoped('7') }));
  const storage = start(secrets);
  await storage.waitForEncryptedStorage();
  expect(await storage.readSelectedTeamForAccount(bob)).toEqual({ kind: 'present', teamId: 7 });
  expect(await storage.listSavedAccounts()).toMatchObject({ activeAccountId: bob });
});

test('if the computer’s id can’t be read, one id is kept for the run', async () => {
  const idPath = join(folder, 'machine-id.json');
  writeFileSync(idPath, '{"version":2}');
  const machineId = await getOrCreateMachineId(idPath);
  expect(await getOrCreateMachineId(idPath)).toBe(machineId);
  expect(readFileSync(idPath, 'utf8')).toBe('{"version":2}');
});
