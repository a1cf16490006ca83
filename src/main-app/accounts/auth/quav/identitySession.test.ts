import { generateKeyPairSync } from 'node:crypto';
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { type JWTHeaderParameters, type JWTPayload, SignJWT } from 'jose';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { realClock } from '../../../../foundation/clock.ts';
import { identityTokenPath } from '../../../../contracts/host/backendWire.ts';
import { englishTexts } from '../../../../foundation/messages/testing/englishTexts.ts';
import { accountScopeOfPrincipal } from '../../../../foundation/model/accounts/accountScope.ts';
import { HOUR_MS, MINUTE_MS } from '../../../../foundation/timing/durations.ts';
import { createManualClock } from '../../../../foundation/timing/testing/manualClock.ts';
import { isolatedDeploymentFromEnv } from '../../../../main-core/environment/isolatedDeployment.ts';
import type { HostCore } from '../../../../main-core/hostCore.ts';
import { createClockLead } from '../../backend/clockLead.ts';
import { type Bench, openBench, type Started } from '../testing/authBench.ts';
import { createQuavIdentitySession } from './identitySession.ts';
import { identityIssuerOf } from './identityIssuer.ts';
import { verifyIdentityJwt } from './identityToken.ts';
import { readPinnedKeys } from './pinnedKeys.ts';
import { openQuavIdentity } from './openQuavIdentity.ts';
import { parseTokenAnswer, requestTokens } from './tokenEndpoint.ts';

let bench: Bench;
beforeEach(async () => {
  bench = await openBench();
  await bench.cloud.control.setHabits({ hasPartnerSignIn: true });
});
afterEach(() => bench.close());

/** A start of an app whose tenant's backend is the local cloud. */
async function start() {
  const backendUrl = new URL(bench.cloud.addresses.backend);
  const clock = createManualClock({ now: Date.now() });
  const { secrets } = bench.start();
  const session = createQuavIdentitySession({
    backendUrl,
    secrets,
    texts: englishTexts,
    fetch,
    clock,
    issuer: backendUrl.origin,
    pinnedJwks: bench.cloud.partnerKeys,
  });
  const app: Started = bench.start({
    quavIdentitySession: session,
    quavIdentitySessionInitiallyActive: await session.isActive(),
  });
  return { app, session, clock, secrets };
}
const refreshes = async () => (await bench.cloud.control.calls({ call: identityTokenPath })).length;
const refuse = (status: number, body: object = {}) =>
  bench.cloud.control.setFault({ call: identityTokenPath, does: { kind: 'answer', status, body } });

test('a session outlives a restart, is refreshed before its first use, and ends when that is refused', async () => {
  const first = await start();
  const { authId } = (await first.app.loginMivren()) as { authId: string };
  const token = await first.app.getValidAccessToken();
  const scope = accountScopeOfPrincipal({ principal: authId });
  expect(await first.app.setSelectedTeamId(7, scope)).toEqual({ kind: 'updated' });

  const second = await start();
  expect(await second.app.getStatus()).toMatchObject({ kind: 'logged-in', authId });
  const tokens = await Promise.all([second.app.getValidAccessToken(), second.app.getValidAccessToken()]);
  expect(new Set([...tokens, token]).size).toBe(2);
  expect([await refreshes(), await second.app.getSelectedTeamId()]).toEqual([1, 7]);

  const third = await start();
  await refuse(400, { error: 'invalid_grant' });
  await expect(third.app.getValidAccessToken()).rejects.toMatchObject({ name: 'TambAuthSignInExpiredError' });
  expect(await third.app.getStatus()).toMatchObject({ kind: 'logged-out', cause: 'sign-in-expired' });
  await expect(third.app.getValidAccessToken()).rejects.toMatchObject({
    name: 'TambAuthSignInRequiredError',
  });
  expect(await (await start()).session.isActive()).toBe(false);
});

test('a bad network signs nobody out: the token serves until it expires, and the refresh is repeated', async () => {
  const { app, session, clock } = await start();
  await bench.signInLongAgo(app, 'ada@example.test');
  const token = await session.peekAccessToken();
  await refuse(503);
  expect([await app.getValidAccessToken(), await app.getValidAccessToken()]).toEqual([token, token]);
  expect(await refreshes()).toBe(1);

  await clock.advance(6_000);
  await expect(app.getValidAccessToken()).rejects.toMatchObject({ name: 'TambQuavIdentityRefreshError' });
  await bench.cloud.control.clearFaults();
  await clock.advance(10_000);
  await expect.poll(() => app.getValidAccessToken().catch(() => token)).not.toBe(token);
  expect((await app.getStatus()).kind).toBe('logged-in');
});

test.each([3, -3])('a clock that is %i hours off signs nobody out', async (hours) => {
  const clock = { ...realClock, now: () => Date.now() + hours * HOUR_MS };
  const { backend: backendUrl, website } = bench.cloud.addresses;
  const startOpened = async () => {
    const { secrets } = bench.start();
    const environment = {
      isolatedDeployment: isolatedDeploymentFromEnv({
        TAMB_ISOLATED_DEPLOYMENT: '1',
        TAMB_BACKEND_URL: backendUrl,
        TAMB_MIVREN_WEBSITE_URL: website,
      }),
      devIdentityKeys: bench.cloud.partnerKeys,
    };
    const lead = createClockLead({ backend: { backendUrl }, clock, onChanged() {} });
    const core = { secrets, texts: { forPages: englishTexts }, fetch, clock, environment };
    const identity = await openQuavIdentity(core as unknown as HostCore, lead);
    return bench.start({ ...identity, clock, fetch: lead.listenTo(fetch) });
  };
  expect(await (await startOpened()).loginMivren()).toMatchObject({ kind: 'logged-in' });
  const next = await startOpened();
  const token = await next.getValidAccessToken();
  expect([await next.getValidAccessToken(), await refreshes()]).toEqual([token, 1]);
});

test('signing out wins over a refresh that is under way', async () => {
  const { app, session, clock } = await start();
  await app.loginMivren();
  await clock.advance(59.5 * MINUTE_MS);
  await bench.cloud.control.setFault({ call: identityTokenPath, does: { kind: 'wait', ms: 60_000 } });
  const refreshing = expect(session.getValidAccessToken()).rejects.toMatchObject({
    name: 'TambAuthOperationSupersededError',
  });
  expect(await app.logout()).toEqual({ kind: 'logged-out' });
  await refreshing;
  expect(await (await start()).session.isActive()).toBe(false);
});

test('a stored session needs the partner’s signature, and its token goes only to the tenant’s backend', async () => {
  const { app, session, secrets } = await start();
  await app.loginMivren();
  await expect(session.getValidAccessToken({ backendUrl: 'https://api.elsewhere.test' })).rejects.toThrow();
  const stored = JSON.parse((await secrets.readSecret('quav-session'))!) as { accessToken: string };
  const [head, , signature] = stored.accessToken.split('.');
  const forged = Buffer.from(JSON.stringify({ sub: 'somebody' })).toString('base64url');
  await secrets.writeSecret(
    'quav-session',
    JSON.stringify({ ...stored, accessToken: [head, forged, signature].join('.') }),
  );
  expect(await (await start()).session.isActive()).toBe(false);
  expect(await secrets.readSecret('quav-session')).toBeNull();
});

test('a user whose secrets can’t be read can sign in again, and out', async () => {
  writeFileSync(join(bench.folder, 'secrets.json'), '{"version":99}');
  const { app, session } = await start();
  expect(await session.isActive()).toBe(false);
  expect(await app.loginMivren()).toMatchObject({ kind: 'logged-in' });
  expect(await app.getSelectedTeamId()).toBeUndefined();
  expect(await app.logout()).toEqual({ kind: 'logged-out' });
});

const { privateKey, publicKey } = generateKeyPairSync('ec', { namedCurve: 'P-256' });
const jwk = { ...publicKey.export({ format: 'jwk' }), kid: 'k' };
const issuer = 'https://identity.tenant.test';
const NOW = 1_800_000_000;

test.each<[string, JWTPayload, Partial<JWTHeaderParameters>]>([
  ['verified', {}, {}],
  ['verified', { aud: 'others', client_id: 'app' }, {}],
  ['audience_mismatch', { client_id: 'others' }, {}],
  ['expired', { exp: NOW - 100 }, {}],
  ['not_yet_valid', { iat: NOW + 100 }, {}],
  ['not_yet_valid', { nbf: NOW + 100 }, {}],
  ['wrong_issuer', { iss: 'https://identity.elsewhere.test' }, {}],
  ['invalid_claim', { team_id: 7 }, {}],
  ['missing_subject', { sub: '' }, {}],
  ['invalid_typ', {}, { typ: 'JWT' }],
  ['unknown_kid', {}, { kid: 'other' }],
])('%s is the verdict on a token with the claims %o and header %o', async (outcome, claims, header) => {
  const payload = { iss: issuer, sub: 'ada', client_id: 'app', iat: NOW, exp: NOW + 100, ...claims };
  const token = await new SignJWT(payload)
    .setProtectedHeader({ alg: 'ES256', typ: 'at+jwt', kid: 'k', ...header })
    .sign(privateKey);
  const options = { jwks: readPinnedKeys({ keys: [jwk] }), issuer, audience: 'app', nowUnixSeconds: NOW };
  const verdict = await verifyIdentityJwt(token, options);
  expect(verdict.verified ? 'verified' : verdict.code).toBe(outcome);
  const [head, body] = token.split('.');
  const resigned = await verifyIdentityJwt(`${head}.${body}.${'A'.repeat(86)}`, options);
  expect(resigned.verified).toBe(false);
});

test('only signature keys are pinned, and two with the same id are refused', () => {
  expect([...readPinnedKeys({ keys: [{ ...jwk, use: 'enc' }, jwk] }).keys()]).toEqual(['k']);
  expect(() => readPinnedKeys({ keys: [jwk, jwk] })).toThrow('more than one usable key with kid "k"');
  expect(() => readPinnedKeys('{"keys":[]}')).toThrow('no EC P-256');
});

test('only a tenant’s own backend has an identity issuer', () => {
  expect(identityIssuerOf(new URL('https://api.tenant.test:8443/x'))).toBe(issuer);
  for (const url of ['http://api.tenant.test', 'https://tenant.test'])
    expect(identityIssuerOf(new URL(url))).toBeNull();
});

test('a refusal by the token endpoint is told apart from a blocking proxy', async () => {
  expect(parseTokenAnswer({ error: 'invalid_grant', error_description: 'used\ntwice' }, 400)).toMatchObject({
    failure: {
      code: 'token_error',
      oauthError: 'invalid_grant',
      message: 'token endpoint returned invalid_grant: used twice (HTTP 400)',
    },
  });
  const answer = (response: Response) =>
    requestTokens(async () => response, issuer, { form: {} }).then(
      (given) => !given.ok && given.failure.code,
    );
  expect(await answer(new Response(null, { status: 302 }))).toBe('blocked_by_proxy');
  expect(await answer(new Response('<html>', { status: 200 }))).toBe('blocked_by_proxy');
  expect(await answer(new Response('oops', { status: 500 }))).toBe('invalid_token_response');
  expect(await answer(Response.json({ access_token: 't', token_type: 'mac' }))).toBe(
    'invalid_token_response',
  );
});
