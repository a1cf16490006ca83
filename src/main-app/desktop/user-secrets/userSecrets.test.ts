import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createRuntimeDouble } from '../../../desktop-runtime/double/runtimeDouble.ts';
import { accountScopeOfPrincipal } from '../../../foundation/model/accounts/accountScope.ts';
import { CoordinatorCallError } from '../../box/coordinator/mainDataLegs.ts';
import { createUserSecretsArea } from './area.ts';
import { type BoxPushReport, type BoxSecretsPushDeps, createBoxSecretsPush } from './boxPush.ts';
import { validateUserSecrets } from './limits.ts';
import { parseUserSecretsFile } from './secretsFile.ts';
import { openUserSecretsStore } from './secretsStore.ts';

let folder: string;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'secrets-'));
});
afterEach(() => rmSync(folder, { recursive: true }));

const [ada, bob] = ['ada', 'bob'].map((principal) => accountScopeOfPrincipal({ principal }));
const many = (count: number, value = 'x') =>
  Object.fromEntries(Array.from({ length: count }, (_, index) => [`K${index}`, value]));

test.each([
  ['as many secrets as allowed', many(200), null],
  ['one secret too many', many(201), 'Too many secrets (max 200)'],
  ['a name that no program can read', { 'A-B': '' }, expect.stringContaining('letters, digits')],
  ['a long value', { A: 'x'.repeat(32_769) }, 'The value of A is too large (max 32.768 characters)'],
  ['many long values', many(9, 'x'.repeat(32_000)), 'The combined size of all secrets is too large'],
])('checks %s', (_, secrets, problem) => {
  expect(validateUserSecrets(secrets, 'de')).toEqual(problem);
});

test.each([
  [
    { version: 1, secrets: { A: 1 } },
    { kind: 'ok', value: {} },
  ],
  [
    { version: 2, accounts: { ada: { A: 's' } } },
    { kind: 'ok', value: { ada: { A: 's' } } },
  ],
  [{ version: 3 }, { kind: 'unsupported-version', version: 3 }],
])('reads a secrets file that says %j', (file, parsed) => {
  expect(parseUserSecretsFile(JSON.stringify(file))).toEqual(parsed);
});

test('each account gets only its own secrets, and the disk holds them sealed', async () => {
  const { secrets } = createRuntimeDouble({ world: { secretService: 'available' } }).runtime;
  await secrets.whenSettled();
  const path = join(folder, 'user-secrets.json');
  const store = openUserSecretsStore(path, secrets);
  expect([store.has(ada!), store.export(ada!)]).toEqual([false, null]);
  store.write({ accountScope: ada!, secrets: { API_KEY: 'zanzibar' } });
  expect(readFileSync(path, 'utf8')).not.toContain('zanzibar');
  const next = openUserSecretsStore(path, secrets);
  expect(next.export(ada!)).toEqual({ accountScope: ada, secrets: { API_KEY: 'zanzibar' } });
  expect(next.export(bob!)).toBe(null);
});

test('the box gets complete sets of secrets, one after the other, and none once a quit has begun', async () => {
  const reports: BoxPushReport[] = [];
  const answers = [Promise.withResolvers<{ isApplied: boolean }>(), Promise.withResolvers<object>()];
  let revision = 0;
  let sent = 0;
  const setBoxSecrets = vi.fn<BoxSecretsPushDeps['setBoxSecrets']>(() => answers[sent++]!.promise);
  const push = createBoxSecretsPush({
    exportSnapshot: () => ({ accountScope: ada!, secrets: { REVISION: String(revision) } }),
    setBoxSecrets,
    isAccountDeparting: () => false,
    record: (report) => void reports.push(report),
  });
  const [first, second] = [push.push('a'), push.push('b')];
  await vi.waitFor(() => expect(setBoxSecrets).toHaveBeenCalledOnce());
  revision = 1;
  answers[0]!.reject(new Error('down'));
  expect(await first).toBe(false);
  await vi.waitFor(() => expect(setBoxSecrets).toHaveBeenCalledTimes(2));

  const third = push.push('c');
  const stopped = push.stopForQuit();
  answers[1]!.resolve({ isApplied: true });
  await stopped;
  expect([await second, await third, await push.push('d')]).toEqual([true, false, false]);
  expect(setBoxSecrets).toHaveBeenLastCalledWith(expect.objectContaining({ secrets: { REVISION: '1' } }));
  expect(reports).toMatchObject([
    { outcome: 'failed', trigger: 'a', errorClass: 'host_unreachable' },
    { outcome: 'ok', trigger: 'b', applied: true, secretCount: 1 },
  ]);
});

test('the next account’s box carries no secrets to the last account’s Bot', async () => {
  let scope = ada;
  const carryBoxSecretsToBot = vi.fn(async () => ({ outcomes: [] }));
  const revealBoxCardSecrets = async () => {
    scope = bob;
    throw new CoordinatorCallError('revealBoxCardSecrets', { message: 'Older', httpStatus: 404 } as never);
  };
  const area = createUserSecretsArea({
    core: {
      folders: { userData: folder },
      settings: { getActiveAccountScope: () => scope, getAccountGeneration: () => (scope === ada ? 0 : 1) },
      runtime: createRuntimeDouble().runtime,
    },
    box: {
      accountScope: () => scope,
      legs: { legs: { revealBoxCardSecrets, carryBoxSecretsToBot } },
      onBoxStream() {},
    },
  } as never);
  const { carryUserSecretsToOrvoBot } = Object.assign({}, ...area.handlers);
  expect(await carryUserSecretsToOrvoBot({ serverId: 'bot', names: ['KEY'] })).toMatchObject([
    { name: 'KEY', outcome: 'box-unreachable' },
  ]);
  expect(carryBoxSecretsToBot).not.toHaveBeenCalled();
});
