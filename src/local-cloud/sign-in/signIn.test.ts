import { Code, ConnectError } from '@connectrpc/connect';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { authPaths, type SessionTokens } from '../../contracts/host/backendWire.ts';
import { AccountMethods } from '../../proto/duzaziru/v1/account_pb.js';
import { type LocalCloud, startLocalCloud } from '../startLocalCloud.ts';
import { beginLogin, openTestApp, postJson } from '../testing/testApp.ts';

let cloud: LocalCloud;
beforeAll(async () => {
  cloud = await startLocalCloud();
});
afterAll(() => cloud.stop());

const post = async (path: string, body: unknown, accessToken = '') => {
  const headers = { authorization: `Bearer ${accessToken}` };
  const answer = await postJson(`${cloud.addresses.backend}${path}`, body, headers);
  return { status: answer.status, body: (await answer.json()) as SessionTokens };
};

test('a sign-in through the page signs in only the app that began it', async () => {
  const login = beginLogin(cloud.addresses);
  expect((await post(authPaths.poll, login.poll)).status).toBe(404);

  const page = await (await fetch(login.url)).text();
  const fields = new URLSearchParams(
    [...page.matchAll(/name="(\w+)" value="([^"]*)"/g)].map(([, name = '', value = '']) => [name, value]),
  );
  fields.set('email', 'Grace.Hopper@example.test');
  expect((await fetch(login.url, { method: 'POST', body: fields })).status).toBe(200);

  expect((await post(authPaths.poll, { ...login.poll, verifier: 'guessed' })).status).toBe(403);
  const first = await post(authPaths.poll, login.poll);
  expect(first.status).toBe(200);
  expect(await post(authPaths.poll, login.poll)).toEqual(first);

  const app = await openTestApp(cloud);
  const me = await app.client('DashboardService', AccountMethods, first.body.accessToken).getMe({});
  expect(me).toMatchObject({ email: 'grace.hopper@example.test', firstName: 'Grace', lastName: 'Hopper' });
});

test('the page shows the parameters of its address as text, not as HTML', async () => {
  const url = new URL(beginLogin(cloud.addresses).url);
  url.searchParams.set('uuid', '"><script>alert(1)</script>');
  const page = await (await fetch(url)).text();
  expect(page).toContain('value="&#34;&#62;&#60;script&#62;');
  expect(page).not.toContain('<script');
});

test('a refresh token works once, and a session ends with its sign-out', async () => {
  const { tokens, client } = await openTestApp(cloud);
  const refreshed = await post(authPaths.refresh, { refreshToken: tokens.refreshToken });
  expect(refreshed.status).toBe(200);
  expect((await post(authPaths.refresh, { refreshToken: tokens.refreshToken })).status).toBe(401);

  const { accessToken, refreshToken } = refreshed.body;
  await client('DashboardService', AccountMethods, accessToken).getMe({});
  expect((await post(authPaths.logout, {}, accessToken)).status).toBe(200);
  const refusal = await client('DashboardService', AccountMethods, accessToken)
    .getMe({})
    .catch(ConnectError.from);
  expect(refusal).toMatchObject({ code: Code.Unauthenticated });
  expect((await post(authPaths.refresh, { refreshToken })).status).toBe(401);
});
