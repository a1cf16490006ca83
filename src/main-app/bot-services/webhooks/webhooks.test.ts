import { mkdtemp, readdir, readFile, rm, stat, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import type { WebhookCredential } from '../../../contracts/coordinator/routine.ts';
import { SECRETS_LOCKED_ERROR } from '../../../desktop-runtime/contract/secrets.ts';
import { writeFileAtomic } from '../../../foundation/durable/atomicWrite.ts';
import { botIds, seededId } from '../../../local-cloud/world/setup/startingIds.ts';
import { openBackendBench } from '../../accounts/backend/testing/backendBench.ts';
import { routineActions } from '../server-bots/actions/routineActions.ts';
import { createAutomationWebhookKeyStore } from './webhookKeyStore.ts';

const address = {
  backendUrl: 'https://backend.test',
  accountScope: 'ada',
  agentId: 'bot',
  automationId: 'a',
};
const flipped = (bytes: Uint8Array) => Buffer.from(bytes.map((byte) => byte ^ 0xff));

async function openKeys() {
  const userDataFolder = await mkdtemp(join(tmpdir(), 'webhook-keys-'));
  onTestFinished(() => rm(userDataFolder, { recursive: true }));
  const secrets = {
    isAvailable: vi.fn(() => true),
    seal: (text: string) => flipped(Buffer.from(text)),
    open: vi.fn((bytes: Uint8Array) => flipped(bytes).toString()),
  };
  const write = vi.fn(writeFileAtomic);
  const folder = join(userDataFolder, 'automation-webhook-keys');
  let issued = 0;
  const keys = createAutomationWebhookKeyStore({ userDataFolder, secrets, writeFile: write });
  return {
    keys,
    secrets,
    write,
    ensure: (createdAt = 1, where = address) => keys.ensure(where, createdAt, async () => `key ${++issued}`),
    files: async () => (await readdir(folder)).map((name) => join(folder, name)),
  };
}

test('a webhook key lasts until its routine is recreated or its file is damaged, for one account only', async () => {
  const { ensure, files } = await openKeys();
  expect([await ensure(), await ensure(), await ensure(2)]).toEqual(['key 1', 'key 1', 'key 2']);
  await writeFile((await files())[0]!, 'damaged');
  expect(await ensure(2)).toBe('key 3');
  expect(await ensure(2, { ...address, accountScope: 'bo' })).toBe('key 4');
});

test('a failed write or a locked keyring doesn’t lose the key', async () => {
  const { ensure, write, secrets } = await openKeys();
  secrets.isAvailable.mockReturnValueOnce(false);
  await expect(ensure()).rejects.toThrow('Secure storage is unavailable');
  write.mockRejectedValueOnce(new Error('disk full'));
  await expect(ensure()).rejects.toThrow('disk full');
  expect(await ensure()).toBe('key 1');
  secrets.open.mockImplementationOnce(() => {
    throw Object.assign(new Error('locked'), { name: SECRETS_LOCKED_ERROR });
  });
  await expect(ensure()).rejects.toThrow('Secure storage is unavailable');
  expect(await ensure()).toBe('key 1');
});

test('a webhook has one key, which is never stored in the clear and is removed with the routine', async () => {
  const { keys, files } = await openKeys();
  const bench = await openBackendBench();
  onTestFinished(() => bench.close());
  await bench.cloud.control.setHabits({ newAccounts: { bots: 'everyday' } });
  await bench.signIn('ada@example.test');
  const actions = routineActions({ readTimeZone: () => null, webhookKeys: keys });
  const routine = { id: botIds.wren, automationId: seededId('shop-orders') };
  const ask = (method: string, args: object = routine) =>
    actions[method]!(args, { access: bench.access, signal: new AbortController().signal });

  const [first, second] = await Promise.all([1, 2].map(() => ask('getAutomationWebhookCredential')));
  expect(second).toEqual(first);
  const { url, key } = first as WebhookCredential;
  const statusWith = async (bearer: string | null) =>
    (await fetch(url, { method: 'POST', headers: { authorization: `Bearer ${bearer}` } })).status;
  expect([await statusWith('guessed'), await statusWith(key)]).toEqual([401, 202]);
  await ask('runAutomationWebhook');
  expect(await ask('getAgentAutomations', routine)).toContainEqual(
    expect.objectContaining({ id: seededId('shop-orders'), runs: [expect.anything(), expect.anything()] }),
  );
  expect(await ask('rerunAutomationFromCard', { ...routine, entryId: 'none' })).toEqual({
    result: 'not_offered',
  });

  const [file] = await files();
  expect((await stat(file!)).mode & 0o777).toBe(0o600);
  expect(
    `${await readFile(file!, 'latin1')}${JSON.stringify(await bench.cloud.control.calls())}`,
  ).not.toContain(key);
  expect(await ask('deleteAgentAutomation')).toHaveLength(3);
  expect([await files(), await statusWith(key)]).toEqual([[], 401]);
});
