import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { accountScopeOfToken } from '../../../../foundation/model/accounts/accountScope.ts';
import { authPaths } from '../../../../contracts/host/backendWire.ts';
import { type Bench, openBench, type Started } from '../testing/authBench.ts';

let bench: Bench;
beforeEach(async () => {
  bench = await openBench();
});
afterEach(() => bench.close());

const signInReports = () => bench.reports.map(({ fields: { phase, cause, flow } }) => [phase, cause, flow]);
test('a new sign-in replaces one that is still waiting, and can be cancelled', async () => {
  const app = bench.start();
  bench.user.email = null;
  const first = app.loginMivren();
  await vi.waitFor(() => expect(app.getLoginFlight()).toMatchObject({ flow: 'sign-in' }));
  const second = app.addMivrenAccount();
  expect(await first).toEqual({ kind: 'logged-out' });
  expect(app.getLoginFlight()).toMatchObject({ kind: 'waiting-for-browser', flow: 'add-account' });
  app.cancelLoginFlight();
  expect(await second).toEqual({ kind: 'logged-out' });
  expect(app.getLoginFlight()).toBeNull();
  expect(signInReports().filter(([phase]) => phase !== 'login_poll_gave_up')).toEqual([
    ['login_started', undefined, undefined],
    ['login_failed', 'superseded', undefined],
    ['login_started', undefined, 'add-account'],
    ['login_failed', 'cancelled', 'add-account'],
  ]);
});

test('a sign-in that the browser finishes after the wait is found by a later check', async () => {
  const app = bench.start({ env: { TAMB_LOGIN_BROWSER_WAIT_MS: '1' } });
  await vi.waitFor(async () => expect(await app.getStatus()).toEqual({ kind: 'logged-out' }));
  const page = Promise.withResolvers<string>();
  app.subscribeLoginFlight((flight) => flight && page.resolve(flight.loginUrl));
  bench.user.email = null;
  expect(await app.loginMivren()).toMatchObject({ kind: 'logged-out', cause: 'login-did-not-finish' });
  await app.recheckMissedLogin();
  expect(await app.getStatus()).toEqual({ kind: 'logged-out' });
  await bench.cloud.control.approveLogin({ url: await page.promise, email: 'ada@example.test' });
  await app.recheckMissedLogin();
  expect(app.published.at(-1)).toMatchObject({ kind: 'logged-in', email: 'ada@example.test' });
});

test.each([
  ['login-unreachable', 500, {}, 'timeout'],
  ['policy-violation', 403, { error: 'sign_in_policy_violation' }, 'policy_refused'],
])('a failed sign-in gives its reason (%s)', async (cause, status, body, reported) => {
  await bench.cloud.control.setFault({ call: authPaths.poll, does: { kind: 'answer', status, body } });
  const app = bench.start();
  const answer = await app.loginMivren();
  expect(answer).toMatchObject({ kind: 'logged-out', cause, errorMessage: expect.any(String) });
  expect(app.published.at(-1)).toEqual(answer);
  expect(signInReports()).toContainEqual(['login_failed', reported, undefined]);
});

test('a failed sign-in doesn’t sign out the current account', async () => {
  const app = bench.start();
  await app.loginMivren();
  await bench.cloud.control.setFault({ call: authPaths.poll, does: { kind: 'answer', status: 500 } });
  await expect(app.loginMivren()).rejects.toMatchObject({ name: 'TambAuthLoginUnreachableError' });
  await expect(app.addMivrenAccount()).rejects.toMatchObject({ name: 'TambAuthLoginUnreachableError' });
  expect(app.published.at(-1)).toMatchObject({ email: 'ada@example.test' });
});

test.each([
  ['gives way', (app: Started) => void app.devLogin({ email: 'eve@example.test' }).catch(() => {}), null],
  ['fails', () => {}, new Error('ENOSPC')],
])('an account stays signed in when storing another one %s halfway', async (_name, interrupt, failure) => {
  let app: Started;
  let isInterrupted = true;
  const disk: NonNullable<Parameters<Bench['start']>[0]>['disk'] = ({ writeSecret }) => ({
    async writeSecret(name, value) {
      if (name === 'refresh-token' && !isInterrupted) {
        isInterrupted = true;
        interrupt(app);
        if (failure) throw failure;
      }
      await writeSecret(name, value);
    },
  });
  app = bench.start({ disk });
  await app.loginMivren();
  const token = await app.getValidAccessToken();
  await bench.cloud.control.setFault({ call: authPaths.devSession, does: { kind: 'answer', status: 500 } });

  isInterrupted = false;
  bench.user.email = 'bob@example.test';
  await app.addMivrenAccount().catch((error: unknown) => expect(error).toBe(failure));
  expect(await app.getValidAccessToken()).toBe(token);
  expect((await app.secrets.listSavedAccounts()).accounts).toMatchObject([{ email: 'ada@example.test' }]);
});

test('pages hear of it when a failed sign-in has ended the previous account’s session', async () => {
  const disk = { isFull: false };
  const app = bench.start({
    disk: ({ writeSecret }) => ({
      writeSecret: (name, value) =>
        disk.isFull && name === 'refresh-token'
          ? Promise.reject(new Error('ENOSPC'))
          : writeSecret(name, value),
    }),
  });
  await app.loginMivren();
  disk.isFull = true;
  bench.user.email = 'bob@example.test';
  await expect(app.addMivrenAccount()).rejects.toThrow('ENOSPC');
  expect(app.published.at(-1)).toEqual({ kind: 'logged-out' });
});

test('a developer signs in without a browser, on a local backend only', async () => {
  const app = bench.start();
  expect(await app.devLogin({ email: 'eve@example.test' })).toMatchObject({ email: 'eve@example.test' });
  const elsewhere = bench.start({ env: { TAMB_BACKEND_URL: 'https://api.example.test' } });
  await expect(elsewhere.devLogin({})).rejects.toThrow('TAMB_BACKEND_URL');
});

test('without a keyring, accounts can be added and switched until the app ends', async () => {
  const computer = await openBench({ secretService: 'missing' });
  const app = computer.start();
  await app.devLogin({ email: 'ada@example.test' });
  expect(await app.getSelectedTeamId()).toBeUndefined();
  const ada = accountScopeOfToken({ accessToken: await app.getValidAccessToken() });
  computer.user.email = 'bob@example.test';
  await app.addMivrenAccount();
  expect(await app.switchToSavedAccount(ada)).toMatchObject({ email: 'ada@example.test' });
  expect(computer.reports.filter(({ fields }) => fields.phase === 'keychain_unavailable')).toHaveLength(1);

  expect(await computer.start().getStatus()).toEqual({ kind: 'logged-out' });
  await computer.close();
});
