import { afterEach, beforeEach, expect, test } from 'vitest';
import { realClock } from '../../../foundation/clock.ts';
import { accountScopeOfToken } from '../../../foundation/model/accounts/accountScope.ts';
import { authPaths } from '../../../contracts/host/backendWire.ts';
import type { Telemetry } from '../../telemetry/telemetry.ts';
import { TambAuthSignInExpiredError, TambAuthSignInRequiredError } from './authErrors.ts';
import { type Bench, openBench } from './testing/authBench.ts';

let bench: Bench;
beforeEach(async () => {
  bench = await openBench();
});
afterEach(() => bench.close());

/** The disk can turn read-only. */
const startOnFragileDisk = () => {
  const disk = { isReadOnly: false };
  const app = bench.start({
    disk: ({ deleteSecret }) => ({
      deleteSecret: (name) => (disk.isReadOnly ? Promise.reject(new Error('EROFS')) : deleteSecret(name)),
    }),
  });
  return { app, disk };
};

const signOutReports = () =>
  bench.reports
    .filter(({ fields }) => fields.phase === 'signed_out')
    .map(({ level, fields }) => [level, fields]);

test('a sign-out ends the session on both sides, also while a refresh runs', async () => {
  const app = bench.start();
  await bench.signInLongAgo(app, 'ada@example.test');
  const refresh = bench.hold(authPaths.refresh);
  const call = app.getValidAccessToken();
  await refresh.arrived;
  expect(await app.logout()).toEqual({ kind: 'logged-out' });
  refresh.release();
  await expect(call).rejects.toThrow();
  expect(await app.getStatus()).toEqual({ kind: 'logged-out' });
  expect(app.published.at(-1)).toEqual({ kind: 'logged-out' });
  await expect(app.getValidAccessToken()).rejects.toThrow(TambAuthSignInRequiredError);
  await bench.cloud.control.waitForCalls({ call: authPaths.logout, count: 1 });
  expect((await app.secrets.listSavedAccounts()).accounts).toEqual([]);
  expect(signOutReports()).toEqual([
    ['info', { phase: 'signed_out', cause: 'user_logout', durable: true }],
    ['info', { phase: 'signed_out', cause: 'user_logout' }],
  ]);
});

test('after a sign-out, the session ends once its last report is sent, or at once when the app quits', async () => {
  const reported: (() => void)[] = [];
  const telemetry: Pick<Telemetry, 'recordSignIn' | 'recordSession'> = {
    recordSignIn() {},
    recordSession: (_level, _fields, _token, onSettled) => void reported.push(onSettled!),
  };
  const app = bench.start({ telemetry, clock: realClock });
  const ended = async () => (await bench.cloud.control.calls({ call: authPaths.logout })).length;
  for (const end of [() => reported.at(-1)?.(), () => app.finishRefreshes()]) {
    const before = await ended();
    await app.loginMivren();
    await app.logout();
    expect(await ended()).toBe(before);
    await end();
    await expect.poll(ended).toBe(before + 1);
  }
});

test('credentials that a sign-out couldn’t remove can no longer be used', async () => {
  const { app, disk } = startOnFragileDisk();
  await bench.signInLongAgo(app, 'ada@example.test');
  const refresh = bench.hold(authPaths.refresh);
  const call = app.getValidAccessToken();
  await refresh.arrived;
  disk.isReadOnly = true;
  await expect(app.logout()).rejects.toThrow('couldn’t be removed');
  refresh.release();
  await expect(call).rejects.toThrow();
  const retained = { kind: 'logged-out', cause: 'retained-after-failed-logout' };
  expect([await app.getStatus(), app.published.at(-1)]).toMatchObject([retained, retained]);
  await expect(app.getValidAccessToken()).rejects.toThrow(TambAuthSignInRequiredError);
  expect(signOutReports().map(([level]) => level)).toEqual(['warn', 'warn']);

  await bench.cloud.control.waitForCalls({ call: authPaths.logout, count: 1 });
  const next = bench.start();
  await next.secrets.waitForEncryptedStorage();
  await expect(next.getValidAccessToken()).rejects.toThrow(TambAuthSignInExpiredError);
  expect(await next.getStatus()).toMatchObject({ kind: 'logged-out', cause: 'sign-in-expired' });
  expect((await next.secrets.listSavedAccounts()).accounts).toEqual([]);
});

test('an account left over from a failed sign-out doesn’t reappear beside the next one', async () => {
  const { app, disk } = startOnFragileDisk();
  await app.loginMivren();
  disk.isReadOnly = true;
  await expect(app.logout()).rejects.toThrow();
  disk.isReadOnly = false;
  bench.user.email = 'bob@example.test';
  await app.loginMivren();
  expect((await app.secrets.listSavedAccounts()).accounts).toMatchObject([{ email: 'bob@example.test' }]);
});

test('removing a saved account ends its session, and the active one can’t be removed', async () => {
  const app = bench.start();
  await app.loginMivren();
  const ada = accountScopeOfToken({ accessToken: await app.getValidAccessToken() });
  await expect(app.removeSavedAccount(ada)).rejects.toThrow('cannot remove the active account');
  bench.user.email = 'bob@example.test';
  await app.addMivrenAccount();
  await app.removeSavedAccount(ada);
  await bench.cloud.control.waitForCalls({ call: authPaths.logout, count: 1 });
  expect((await app.secrets.listSavedAccounts()).accounts).toMatchObject([{ email: 'bob@example.test' }]);
  await expect(app.switchToSavedAccount(ada)).rejects.toThrow('no longer signed in');
});

test.each([
  ['removed', false, 'completed', 'account-refused'],
  ['left behind', true, 'failed', 'refused-credentials-retained'],
])('a refused account can’t be used, its credentials %s', async (_name, isReadOnly, kind, cause) => {
  const { app, disk } = startOnFragileDisk();
  await app.loginMivren();
  const before = app.published.length;
  disk.isReadOnly = isReadOnly;
  expect(await app.revokeForAccountRefusal('account-refused')).toMatchObject({ kind, status: { cause } });
  expect(await app.getStatus()).toMatchObject({ kind: 'logged-out', cause });
  expect(app.published).toHaveLength(before);
  disk.isReadOnly = false;
  expect(await app.loginMivren()).toMatchObject({ kind: 'logged-in' });
});
