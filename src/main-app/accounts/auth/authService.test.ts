import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { decodeJwt } from 'jose';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { type AccountScope, accountScopeOfToken } from '../../../foundation/model/accounts/accountScope.ts';
import { realClock } from '../../../foundation/clock.ts';
import { authPaths } from '../../../contracts/host/backendWire.ts';
import {
  TambAuthOperationSupersededError,
  TambAuthSignInExpiredError,
  TambAuthSignInRequiredError,
} from './authErrors.ts';
import { type Bench, openBench, type Started } from './testing/authBench.ts';

let bench: Bench;
beforeEach(async () => {
  bench = await openBench();
});
afterEach(() => bench.close());

const ada = { kind: 'logged-in', email: 'ada@example.test' };
const bob = { kind: 'logged-in', email: 'bob@example.test' };
const callsOf = async (call: string) => (await bench.cloud.control.calls({ call })).length;

const storedToken = async ({ secrets }: Started) => (await secrets.readSecret('access-token')) ?? '';
const activeScope = async (app: Started) => accountScopeOfToken({ accessToken: await storedToken(app) });

/** Bob is saved. Ada is signed in, and her access token is about to expire. */
async function startWithTwo(options: Parameters<Bench['start']>[0] = {}) {
  const app = bench.start(options);
  bench.user.email = 'bob@example.test';
  await app.addMivrenAccount();
  const scopes = { bob: await activeScope(app), ada: '' as AccountScope };
  await bench.signInLongAgo(app, 'ada@example.test');
  scopes.ada = await activeScope(app);
  return { app, ...scopes };
}

test('a browser sign-in survives a restart, and no token is stored or reported in the clear', async () => {
  const first = bench.start({ fetchProfile: bench.fetchProfile });
  const flows: unknown[] = [];
  first.subscribeLoginFlight((flight) => flows.push(flight?.flow));
  expect(await first.loginMivren()).toMatchObject(ada);
  expect(flows).toEqual(['sign-in', undefined]);
  await vi.waitFor(() =>
    expect(first.published.at(-1)).toMatchObject({ displayName: 'Ada', profileReady: true }),
  );
  expect(first.published.map(({ kind }) => kind)).toEqual(['logging-in', 'logged-in', 'logged-in']);

  const token = await first.getValidAccessToken();
  const next = bench.start();
  // The keyring hasn't answered yet.
  expect(await next.getStatus()).toEqual({ kind: 'logging-in' });
  await vi.waitFor(() =>
    expect(next.published).toMatchObject([{ ...ada, displayName: 'Ada', profileReady: false }]),
  );
  expect(await next.getValidAccessToken()).toBe(token);
  for (const file of readdirSync(bench.folder))
    expect(readFileSync(join(bench.folder, file), 'utf8')).not.toContain(token);
  expect(JSON.stringify(bench.reports)).not.toContain(token);
});

test('unlocking the keyring long after the start signs the user in, then and at the next start', async () => {
  await bench.signInLongAgo(bench.start(), 'ada@example.test');
  const answer = Promise.withResolvers<void>();
  const late = bench.start({ whenKeyringAnswered: answer.promise });
  expect(await late.getStatus()).toEqual({ kind: 'logging-in' });
  await vi.waitFor(() => expect(late.published).toEqual([{ kind: 'logged-out' }]));
  answer.resolve();
  await vi.waitFor(() => expect(late.published.at(-1)).toMatchObject(ada));
  const refreshed = await late.getValidAccessToken();

  const next = bench.start();
  await next.secrets.waitForEncryptedStorage();
  expect(await next.getValidAccessToken()).toBe(refreshed);
});

test('with a clock that is hours fast, the token is refreshed once, not with each call', async () => {
  const aheadMs = 3 * 3_600_000;
  const app = bench.start({ clock: { ...realClock, now: () => realClock.now() + aheadMs } });
  await app.loginMivren();
  const tokens = [await app.getValidAccessToken(), await app.getValidAccessToken()];
  expect(new Set(tokens).size).toBe(1);
  expect(await callsOf(authPaths.refresh)).toBe(1);
});

test('calls that find the same expired token share one refresh', async () => {
  const app = bench.start();
  await bench.signInLongAgo(app, 'ada@example.test');
  const old = await storedToken(app);
  const tokens = new Set(await Promise.all(Array.from({ length: 10 }, () => app.getValidAccessToken())));
  expect(tokens.size).toBe(1);
  expect(tokens).not.toContain(old);
  expect(await callsOf(authPaths.refresh)).toBe(1);
});

test('an account stays signed in when another one is being added during its refresh', async () => {
  const app = bench.start();
  await bench.signInLongAgo(app, 'ada@example.test');
  const refresh = bench.hold(authPaths.refresh);
  const call = app.getValidAccessToken();
  await refresh.arrived;
  bench.user.email = null;
  const adding = app.addMivrenAccount();
  refresh.release();
  const token = await call;
  app.cancelLoginFlight();
  expect(await adding).toMatchObject(ada);

  const next = bench.start();
  await next.secrets.waitForEncryptedStorage();
  expect(await next.getValidAccessToken()).toBe(token);
  await next.noteUnauthenticatedResponse({ accessToken: token });
  expect(await next.getStatus()).toMatchObject(ada);
});

test('a refresh that ends after a switch is kept for its account, and answers nobody', async () => {
  const { app, ...scopes } = await startWithTwo();
  const refresh = bench.hold(authPaths.refresh);
  const call = app.getValidAccessToken();
  await refresh.arrived;
  expect(await app.switchToSavedAccount(scopes.bob)).toMatchObject(bob);
  refresh.release();
  await expect(call).rejects.toThrow(TambAuthOperationSupersededError);
  expect(await activeScope(app)).toBe(scopes.bob);
  expect(await app.switchToSavedAccount(scopes.ada)).toMatchObject(ada);
});

test('work begun for one account can’t read or change anything of the next', async () => {
  const slow = Promise.withResolvers<void>();
  const renamed: string[] = [];
  const { app, ...scopes } = await startWithTwo({
    async fetchProfile(credentials) {
      const { authId } = decodeJwt(await credentials.getAccessToken({ backendUrl: '' })) as {
        authId: string;
      };
      await slow.promise;
      // A slow read asks for the token more than once.
      const token = await credentials.getAccessToken({ backendUrl: '' });
      return { displayName: String(decodeJwt(token).email), email: authId };
    },
    async updateProfileName(credentials, name) {
      await slow.promise;
      await credentials.getAccessToken({ backendUrl: '' });
      renamed.push(name);
    },
  });
  const renaming = app.updateDisplayName('Countess');
  await app.switchToSavedAccount(scopes.bob);
  slow.resolve();
  await expect(renaming).rejects.toThrow(TambAuthOperationSupersededError);
  expect(renamed).toEqual([]);
  await vi.waitFor(() =>
    expect(app.published.at(-1)).toMatchObject({ displayName: 'bob@example.test', profileReady: true }),
  );
  const { accounts } = await app.secrets.listSavedAccounts();
  expect(accounts.find(({ id }) => id === scopes.ada)?.name).not.toBe('bob@example.test');
});

test('until a switch is done, calls go out as the account that the pages show', async () => {
  let askedTooEarly: Promise<unknown> | undefined;
  let target: AccountScope | undefined;
  const { app, ...scopes } = await startWithTwo({
    disk: ({ writeSecret }) => ({
      async writeSecret(name, value) {
        if (accountScopeOfToken({ accessToken: value }) === target)
          askedTooEarly = app.getValidAccessToken().catch((error: unknown) => error);
        await writeSecret(name, value);
      },
    }),
  });
  target = scopes.bob;
  await app.getValidAccessToken();
  const refresh = bench.hold(authPaths.refresh);
  const switching = app.switchToSavedAccount(scopes.bob);
  await refresh.arrived;
  const ofCall = accountScopeOfToken({ accessToken: await app.getValidAccessToken() });
  expect([ofCall, await app.getStatus()]).toEqual([scopes.ada, expect.objectContaining(ada)]);
  refresh.release();
  await switching;
  expect(await askedTooEarly).toBeInstanceOf(TambAuthSignInRequiredError);
  expect(accountScopeOfToken({ accessToken: await app.getValidAccessToken() })).toBe(scopes.bob);
});

test('a saved account whose session has ended can’t be switched to, and the other one stays', async () => {
  const { app, ...scopes } = await startWithTwo();
  const refused = { kind: 'answer', status: 401 } as const;
  await bench.cloud.control.setFault({ call: authPaths.refresh, times: 1, does: refused });
  await expect(app.switchToSavedAccount(scopes.bob)).rejects.toThrow(TambAuthSignInExpiredError);
  expect(accountScopeOfToken({ accessToken: await app.getValidAccessToken() })).toBe(scopes.ada);
  expect(await app.getStatus()).toMatchObject(ada);
  expect((await app.secrets.listSavedAccounts()).accounts).toMatchObject([{ id: scopes.ada }]);
});

test('an account switch during the start wins over the restored account', async () => {
  const scopes = await startWithTwo();
  const next = bench.start({ fetchProfile: bench.fetchProfile });
  const [, status] = await Promise.all([next.getStatus(), next.switchToSavedAccount(scopes.bob)]);
  expect(status).toMatchObject(bob);
  await vi.waitFor(() => expect(next.published.at(-1)).toMatchObject({ ...bob, profileReady: true }));
  const emails = next.published.map((one) => (one.kind === 'logged-in' ? one.email : one.kind));
  expect(emails.lastIndexOf('ada@example.test')).toBeLessThan(emails.indexOf('bob@example.test'));
});
