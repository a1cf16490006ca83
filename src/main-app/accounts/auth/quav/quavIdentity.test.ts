import { afterEach, beforeEach, expect, test } from 'vitest';
import type { AuthStatus } from '../../../../contracts/host/authStatus.ts';
import { authPaths } from '../../../../contracts/host/backendWire.ts';
import { type Bench, openBench } from '../testing/authBench.ts';
import type { QuavIdentitySession } from './quavIdentity.ts';

let bench: Bench;
beforeEach(async () => {
  bench = await openBench();
});
afterEach(() => bench.close());

/** A session for the user whom the partner sent, with readable tokens. */
function createSession(userId?: string): QuavIdentitySession {
  let status: AuthStatus = userId
    ? { kind: 'logged-in', authId: userId, profileReady: false }
    : { kind: 'logged-out' };
  return {
    getStatus: async () => status,
    getValidAccessToken: async () => 'partner token',
    peekAccessToken: async () => 'partner token',
    async acceptPollResult() {
      status = { kind: 'logged-in', authId: 'quav-ada', profileReady: false };
      return status;
    },
    async logout() {
      status = { kind: 'logged-out' };
      return status;
    },
    finishRefresh: async () => {},
    subscribe: () => () => {},
    getSelectedTeamId: async () => 3,
    getSelectedTeamIdForAccountScope: async () => 3,
    getSelectedTeamSnapshot: async () => ({ kind: 'keep' }),
    setSelectedTeamId: async () => ({ kind: 'updated' }),
  };
}

const identity = {
  quavAccessToken: 'access',
  quavRefreshToken: 'refresh',
  quavAccessTokenExpiresAt: 4_000_000_000,
  quavIssuer: 'https://identity.tenant.test',
};

test('a partner’s user takes the place of an account, until an account signs in again', async () => {
  const app = bench.start({ quavIdentitySession: createSession() });
  await app.loginMivren();
  await bench.cloud.control.setFault({
    call: authPaths.poll,
    times: 1,
    does: { kind: 'answer', status: 200, body: identity },
  });
  expect(await app.addMivrenAccount()).toMatchObject({ authId: 'quav-ada' });
  expect([await app.getValidAccessToken(), await app.getSelectedTeamId()]).toEqual(['partner token', 3]);

  expect(await app.addMivrenAccount()).toMatchObject({ email: 'ada@example.test' });
  expect(await app.getValidAccessToken()).not.toBe('partner token');
  expect(await app.getSelectedTeamId()).toBeUndefined();
});

test('a refusal of one user isn’t shown when the next one signs out', async () => {
  const app = bench.start({
    quavIdentitySession: createSession('quav-bob'),
    quavIdentitySessionInitiallyActive: true,
  });
  await app.revokeForAccountRefusal('account-refused');
  expect(await app.getStatus()).toMatchObject({ cause: 'account-refused' });
  await bench.cloud.control.setFault({
    call: authPaths.poll,
    times: 1,
    does: { kind: 'answer', status: 200, body: identity },
  });
  expect(await app.loginMivren()).toMatchObject({ authId: 'quav-ada' });
  await app.logout();
  expect(await app.getStatus()).toEqual({ kind: 'logged-out' });
});

test('signing in with the partner fails unless the tenant has its own deployment', async () => {
  await bench.cloud.control.setFault({
    call: authPaths.poll,
    does: { kind: 'answer', status: 200, body: identity },
  });
  const app = bench.start();
  await expect(app.addMivrenAccount()).rejects.toMatchObject({ name: 'TambQuavIdentitySessionError' });
});

test('only the tenant’s own box gets the partner’s token', async () => {
  const tokenFor = async (url: string, backend = 'https://api.tenant.test') => {
    const app = bench.start({
      env: { TAMB_ISOLATED_DEPLOYMENT: '1', TAMB_BACKEND_URL: backend },
      quavIdentitySession: createSession('quav-ada'),
      quavIdentitySessionInitiallyActive: true,
    });
    return app.getValidQuavIdentityAccessTokenForBox(url);
  };
  expect(await tokenFor('wss://box-1.TENANT.test/v1')).toBe('partner token');
  for (const url of [
    'https://api.tenant.test',
    'https://box.elsewhere.test',
    'https://eviltenant.test',
    'http://box-1.tenant.test',
    'https://ada@box-1.tenant.test',
    'nonsense',
  ])
    expect(await tokenFor(url), url).toBeUndefined();
  expect(await tokenFor('https://box.mivren.invalid', 'https://api.mivren.invalid')).toBeUndefined();
});
