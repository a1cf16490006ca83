import { setImmediate as nextTurn } from 'node:timers/promises';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { CallFault } from '../../../../local-cloud/serving/faults.ts';
import { authPaths } from '../../../../contracts/host/backendWire.ts';
import { type Bench, openBench, type Started } from '../testing/authBench.ts';

let bench: Bench;
let app: Started;
beforeEach(async () => {
  bench = await openBench();
  app = bench.start();
  await bench.signInLongAgo(app, 'ada@example.test');
});
afterEach(() => bench.close());

const refuse = { kind: 'answer', status: 401 } as const;
const fault = (does: CallFault['does'], times = 1) =>
  bench.cloud.control.setFault({ call: authPaths.refresh, times, does });
const refreshCalls = async () => (await bench.cloud.control.calls({ call: authPaths.refresh })).length;
const phases = () => bench.reports.map(({ fields }) => fields.phase);

test('a refused refresh signs the user out and says why', async () => {
  await fault(refuse);
  await expect(app.getValidAccessToken()).rejects.toThrow('expired');
  const expired = { kind: 'logged-out', cause: 'sign-in-expired' };
  expect([await app.getStatus(), app.published.at(-1)]).toMatchObject([expired, expired]);
  expect((await app.secrets.listSavedAccounts()).accounts).toEqual([]);
});

test.each<[string, CallFault['does'], string]>([
  ['an error', { kind: 'answer', status: 503 }, 'TambAuthRefreshUnavailableError'],
  [
    'nonsense',
    { kind: 'answer', status: 200, body: { accessToken: 'x' } },
    'TambAuthRefreshMalformedResponseError',
  ],
  [
    'another account',
    { kind: 'answer', status: 200, body: { accessToken: 'x', refreshToken: 'y' } },
    'TambAuthRefreshMalformedResponseError',
  ],
  [
    'a refusal by policy',
    { kind: 'answer', status: 403, body: { error: 'sign_in_policy_violation' } },
    'SignInPolicyViolationError',
  ],
])('a refresh answered by %s keeps the session', async (_name, does, name) => {
  await fault(does);
  await expect(app.getValidAccessToken()).rejects.toMatchObject({ name });
  expect(await app.getStatus()).toMatchObject({ kind: 'logged-in' });
  await app.getValidAccessToken();
  expect(phases().slice(-2)).toEqual(['refresh_failed', 'refresh_recovered']);
});

test('after repeated errors from the backend, refreshes pause for a while', async () => {
  await fault({ kind: 'answer', status: 500 }, 10);
  for (let call = 0; call < 3; call++) await expect(app.getValidAccessToken()).rejects.toThrow('500');
  await expect(app.getValidAccessToken()).rejects.toMatchObject({ name: 'TambAuthRefreshPausedError' });
  expect(await refreshCalls()).toBe(3);
});

test('without a network, the user stays signed in and every call tries again', async () => {
  const fetch = vi.fn(() => Promise.reject(new TypeError('fetch failed')));
  const offline = bench.start({ fetch });
  await offline.secrets.waitForEncryptedStorage();
  for (let call = 0; call < 5; call++)
    await expect(offline.getValidAccessToken()).rejects.toMatchObject({ name: 'AuthNetworkError' });
  expect(fetch).toHaveBeenCalledTimes(5);
  expect(await offline.getStatus()).toMatchObject({ kind: 'logged-in' });
});

test('new tokens that can’t be stored at once aren’t lost', async () => {
  const save = vi.fn().mockRejectedValueOnce(new Error('ENOSPC'));
  const fragile = bench.start({
    disk: ({ saveMivrenAuthTokensForAccount }) => ({
      saveMivrenAuthTokensForAccount: async (pair) => {
        await save();
        await saveMivrenAuthTokensForAccount(pair);
      },
    }),
  });
  await fragile.secrets.waitForEncryptedStorage();
  await expect(fragile.getValidAccessToken()).rejects.toThrow('ENOSPC');
  await fragile.getValidAccessToken();
  expect(await refreshCalls()).toBe(1);
});

test('a refused refresh doesn’t sign the user out if another one has succeeded meanwhile', async () => {
  const refresh = bench.hold(authPaths.refresh);
  await fault(refuse);
  const call = app.getValidAccessToken();
  await refresh.arrived;
  // Leaves what a second refresh with the same old token would have left.
  const other = bench.start();
  await other.secrets.waitForEncryptedStorage();
  const rotated = await other.getValidAccessToken();
  refresh.release();
  expect(await call).toBe(rotated);
  expect(phases()).toContain('rotation_rescued');
});

test('a sign-in isn’t interrupted when the previous account’s session ends', async () => {
  await fault(refuse);
  bench.user.email = null;
  const adding = app.addMivrenAccount();
  await expect(app.getValidAccessToken()).rejects.toThrow('expired');
  const url = app.getLoginFlight()?.loginUrl ?? '';
  await bench.cloud.control.approveLogin({ url, email: 'bob@example.test' });
  expect(await adding).toMatchObject({ email: 'bob@example.test' });
});

test('a token that the backend refuses is replaced once, not with every call', async () => {
  const first = await app.getValidAccessToken();
  const calls = await refreshCalls();
  await app.noteUnauthenticatedResponse({ accessToken: 'no longer stored' });
  expect(await refreshCalls()).toBe(calls);
  await app.noteUnauthenticatedResponse({ accessToken: first });
  const second = await app.getValidAccessToken();
  expect(second).not.toBe(first);
  await app.noteUnauthenticatedResponse({ accessToken: second });
  expect(await refreshCalls()).toBe(calls + 1);
});

test('a quit waits until a running refresh is stored', async () => {
  const answer = bench.hold(authPaths.refresh);
  const refreshed = app.getValidAccessToken();
  await answer.arrived;
  const endProcess = vi.fn(() => bench.start());
  const restarted = app.finishRefreshes().then(endProcess);
  await nextTurn();
  expect(endProcess).not.toHaveBeenCalled();
  answer.release();
  const next = await restarted;
  await next.secrets.waitForEncryptedStorage();
  expect(await next.getValidAccessToken()).toBe(await refreshed);
  expect(await refreshCalls()).toBe(1);
});

test('no refresh begins during a quit', async () => {
  await app.finishRefreshes();
  await expect(app.getValidAccessToken()).rejects.toMatchObject({ name: 'TambAuthOperationSupersededError' });
  expect(await refreshCalls()).toBe(0);
  expect(await app.getStatus()).toMatchObject({ kind: 'logged-in' });
});
