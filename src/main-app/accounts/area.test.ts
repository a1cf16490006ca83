import { create, toBinary } from '@bufbuild/protobuf';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createRuntimeDouble } from '../../desktop-runtime/double/runtimeDouble.ts';
import { realClock } from '../../foundation/clock.ts';
import { englishTexts } from '../../foundation/messages/testing/englishTexts.ts';
import { accountScopeOfPrincipal } from '../../foundation/model/accounts/accountScope.ts';
import { backendRefusal } from '../../local-cloud/serving/faults.ts';
import { createSecretStorage } from '../../main-core/secrets/secretStorage.ts';
import { PrivacyMode } from '../../proto/duzaziru/v1/account_pb.js';
import { ErrorDetailsSchema } from '../../proto/duzaziru/v1/shared_pb.js';
import type { AccountAccess } from '../../contracts/host/accountAccess.ts';
import { authPaths } from '../../contracts/host/backendWire.ts';
import type { ArgsOf, MainEdgeMethod, ResultOf } from '../../contracts/host/mainEdge.ts';
import { createAccountsArea } from './area.ts';
import { AccountChangedFailure } from './backend/accountClients.ts';
import { dashboardClient } from './account-data/dashboard.ts';
import { openAccountsBench } from './testing/accountsBench.ts';

let bench: Awaited<ReturnType<typeof openAccountsBench>>;
beforeEach(async () => {
  bench = await openAccountsBench();
});
afterEach(() => bench.close());

/** What a page of the app can do. */
function openPage() {
  const accounts = bench.start();
  const { runtime } = createRuntimeDouble({ world: { secretService: 'available' } });
  /** Runs once the backend has answered the call, before the app hears of it. */
  const beforeAnswer: { call?: string; run?: () => Promise<unknown> } = {};
  const noteAccess = vi.fn<(access: AccountAccess) => void>();
  const { handlers } = createAccountsArea({
    core: {
      runtime,
      clock: realClock,
      environment: { packaged: false, childProcessEnvironment: {} },
      secrets: createSecretStorage({ dataFolder: bench.folder, secrets: runtime.secrets }),
      settings: bench.settings,
      texts: englishTexts,
    },
    accounts: {
      ...accounts,
      access: {
        ...accounts.access,
        async fetch(input, init) {
          const answer = await fetch(input, init);
          if (beforeAnswer.call && answer.url.endsWith(beforeAnswer.call)) await beforeAnswer.run?.();
          return answer;
        },
      },
    },
    noteAccess,
    photoOf: () => null,
  });
  const methods: Record<string, unknown> = Object.assign({}, ...handlers);
  const call = async <Method extends MainEdgeMethod>(method: Method, args?: ArgsOf<Method>) =>
    (methods[method] as (given: unknown) => Promise<ResultOf<Method>>)(args);
  const signIn = async (email: string) => {
    bench.user.email = email;
    const status = await call('addMivrenAccount');
    return status.kind === 'logged-in' ? (status.authId ?? '') : '';
  };
  return { accounts, beforeAnswer, call, signIn, noteAccess };
}

const scopeOf = (principal: string) => accountScopeOfPrincipal({ principal });
const callsOf = async (call: string) => (await bench.cloud.control.calls({ call })).length;

test('what was read for one account never reaches the next one’s pages', async () => {
  const { accounts, beforeAnswer, call, signIn } = openPage();
  const bobId = await signIn('bob@example.test');
  const adaId = await signIn('ada@example.test');
  const toAda = () => accounts.auth.switchToSavedAccount(scopeOf(adaId));
  const toBob = () => accounts.auth.switchToSavedAccount(scopeOf(bobId));
  const readings = {
    getTambAccess: 'GetTambAccessStatus',
    getOrvoBotTermsRecord: 'GetOrvoBotTermsSeen',
    listMivrenTeamMemberships: 'GetTeams',
    getTeamMemberPolicy: 'GetTeamAdminSettingsOrEmptyIfNotInTeam',
    getMivrenWeeklyUsage: 'GetTambUsageStatus',
    getTambMachines: 'ListTambMachines',
  } as const;
  for (const [method, backendCall] of Object.entries(readings)) {
    Object.assign(beforeAnswer, { call: backendCall, run: toBob });
    await expect(call(method as keyof typeof readings), method).rejects.toThrow(AccountChangedFailure);
    beforeAnswer.call = '';
    await toAda();
  }

  await toBob();
  const target = { wallet: { kind: 'personal' }, expectedAccountScope: scopeOf(adaId) } as const;
  expect(await call('getMivrenPrepaidSettings', target)).toBe(null);
  const removal = { machineId: 'this-machine', accountSlot: adaId };
  await expect(call('removeTambMachine', removal)).rejects.toThrow('Account changed before machine removal.');
  expect([await callsOf('GetUserPrepaidBilling'), await callsOf('RemoveTambMachine')]).toEqual([0, 0]);
});

test('an account switch is reported as completed or failed', async () => {
  const { call, signIn } = openPage();
  const bobId = await signIn('bob@example.test');
  const adaId = await signIn('ada@example.test');
  expect(await call('switchMivrenAccount', { accountId: scopeOf(bobId) })).toMatchObject({ authId: bobId });
  const refused = { kind: 'answer', status: 401 } as const;
  await bench.cloud.control.setFault({ call: authPaths.refresh, times: 1, does: refused });
  await expect(call('switchMivrenAccount', { accountId: scopeOf(adaId) })).rejects.toThrow('expired');
  expect(await call('getMivrenAuthStatus')).toMatchObject({ authId: bobId });
  expect(bench.told.filter(([, payload]) => /switch_/.test(JSON.stringify(payload)))).toEqual([
    ['sign-in', { phase: 'switch_completed' }],
    ['sign-in', { phase: 'switch_failed', cause: 'error' }],
  ]);
});

test('while the backend is down, only calls that need it fail', async () => {
  const { call, signIn, noteAccess } = openPage();
  const adaId = await signIn('ada@example.test');
  const access = { privacyDisclaimerRequired: false, isUnified: false };
  expect(await call('getTambAccess')).toEqual(access);
  for (const name of ['GetTambAccessStatus', 'GetTambUsageStatus', 'GetTeams', 'MarkOrvoBotTermsSeen'])
    await bench.cloud.control.setFault({ call: name, does: backendRefusal('unavailable') });

  expect(await call('getMivrenAuthStatus')).toMatchObject({ kind: 'logged-in', authId: adaId });
  expect(await call('listMivrenAccounts')).toMatchObject({ activeAccountId: scopeOf(adaId), corrupt: false });
  expect(await call('getTambAccess')).toEqual(access);
  for (const method of ['getTambAccessFresh', 'getMivrenWeeklyUsage', 'listMivrenTeamMemberships'] as const)
    await expect(call(method), method).rejects.toThrow();
  await expect(call('markOrvoBotTermsSeen')).rejects.toThrow();

  await bench.cloud.control.clearFaults();
  expect(await call('getTambAccessFresh')).toEqual(access);
  expect(noteAccess).toHaveBeenCalledTimes(3);
  expect(await call('getOrvoBotTermsRecord')).toEqual({ seenAtMs: null });
  const seen = await call('markOrvoBotTermsSeen');
  expect(seen.seenAtMs).toBeGreaterThan(0);
  expect(await call('getOrvoBotTermsRecord')).toEqual(seen);

  await call('logoutMivren');
  expect(await call('getMivrenWeeklyUsage')).toBe(null);
  await expect(call('getTambAccess')).rejects.toThrow('Sign in to continue.');
});

test('the account’s computers can be named and removed, unless nothing may be stored', async () => {
  const { accounts, call, signIn } = openPage();
  const accountSlot = await signIn('ada@example.test');
  const label = '😀'.repeat(100);
  const renamed = { machineId: 'this-machine', label, isCurrent: true, kind: 'desktop' };
  expect(await call('getTambMachines')).toMatchObject({ machines: [{ isCurrent: true }] });
  expect(
    await call('updateTambMachineLabel', { machineId: 'this-machine', label: ` ${label} ` }),
  ).toMatchObject(renamed);
  expect(await call('getTambMachines')).toMatchObject({ machines: [renamed] });
  for (const [machineId, name] of [
    ['this-machine', `${label}!`],
    ['this-machine', ' '],
    ['m'.repeat(128), 'Mine'],
  ] as const)
    await expect(call('updateTambMachineLabel', { machineId, label: name })).rejects.toThrow('bounded');
  const removal = { accountSlot, machineId: 'another' };
  await expect(call('removeTambMachine', removal)).rejects.toMatchObject({ detail: 'not_found' });

  await dashboardClient(accounts.access).setUserPrivacyMode({ privacyMode: PrivacyMode.NO_STORAGE });
  expect(await call('getTambMachines')).toBe(null);
  await expect(call('removeTambMachine', removal)).rejects.toMatchObject({ detail: 'storage_off' });
});

test('a user’s no-storage mode isn’t changed while it can’t be read', async () => {
  const { accounts, call, signIn } = openPage();
  await signIn('ada@example.test');
  await dashboardClient(accounts.access).setUserPrivacyMode({ privacyMode: PrivacyMode.NO_STORAGE });
  // Other calls may read the mode, too, so the fault isn't limited to one.
  await bench.cloud.control.setFault({ call: 'GetUserPrivacyMode', does: backendRefusal('unavailable') });
  expect(await call('enableMivrenPrivacyMode')).toEqual({ ok: false, refusal: 'failed' });
  await bench.cloud.control.clearFaults();
  expect(await call('enableMivrenPrivacyMode')).toEqual({ ok: true });
  expect(await callsOf('SetUserPrivacyMode')).toBe(1);
});

test('usage is read once more when the team was out of date', async () => {
  const { call, signIn } = openPage();
  await signIn('ada@example.test');
  const details = create(ErrorDetailsSchema, { details: { additionalInfo: { staleUsageScope: 'true' } } });
  const value = toBinary(ErrorDetailsSchema, details).toBase64();
  const body = { code: 'failed_precondition', details: [{ type: ErrorDetailsSchema.typeName, value }] };
  const stale = { call: 'GetTambUsageStatus', does: { kind: 'answer', status: 400, body } } as const;
  await bench.cloud.control.setFault({ ...stale, times: 1 });
  expect(await call('getMivrenWeeklyUsage')).toMatchObject({ percentUsed: 64.4 });
  expect(await callsOf('GetTambUsageStatus')).toBe(2);
  await bench.cloud.control.setFault(stale);
  await expect(call('getMivrenWeeklyUsage')).rejects.toThrow();
  expect(await callsOf('GetTambUsageStatus')).toBe(4);
});

test('a button for another version of the app says so, and does nothing', async () => {
  const { call, signIn } = openPage();
  const invoke = (action: string) => call('invokeMivrenDashboardAction', { action, args: {} });
  expect(await invoke('merge-accounts')).toEqual({ ok: false, message: 'Sign in to Mivren to continue' });
  await signIn('ada@example.test');
  expect(await invoke('from-the-future')).toMatchObject({
    ok: false,
    message: expect.stringContaining('Orvo Bot'),
  });
  expect(await callsOf('InvokeDashboardAction')).toBe(0);
});
