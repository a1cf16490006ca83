import { createHash } from 'node:crypto';
import { Code } from '@connectrpc/connect';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { accountScopeOfPrincipal } from '../../../foundation/model/accounts/accountScope.ts';
import { backendRefusal } from '../../../local-cloud/serving/faults.ts';
import { botIds } from '../../../local-cloud/world/setup/startingIds.ts';
import { AccountMethods, PrivacyMode } from '../../../proto/duzaziru/v1/account_pb.js';
import { AgentsMethods } from '../../../proto/duzaziru/v1/agents_pb.js';
import { DraftsAndApprovalsMethods } from '../../../proto/duzaziru/v1/drafts_and_approvals_pb.js';
import { VaultMethods } from '../../../proto/duzaziru/v1/vault_pb.js';
import { serviceOf } from '../../../proto/serviceOf.ts';
import { authPaths, backendHeaders } from '../../../contracts/host/backendWire.ts';
import { TambAuthSignInRequiredError } from '../auth/authErrors.ts';
import { AccountChangedFailure, backendAccessForSlot } from './accountClients.ts';
import { runForCaller } from './callers.ts';
import { type BackendClientDeps, createTambMivrenBackendClient } from './backendClient.ts';
import { readCurrentPrivacyMode } from './privacyMode.ts';
import { type BackendBench, MACHINE_ID, openBackendBench, recordedBearer } from './testing/backendBench.ts';

let bench: BackendBench;
beforeEach(async () => {
  bench = await openBackendBench();
});
afterEach(() => bench.close());

const DashboardService = serviceOf('duzaziru.v1.DashboardService', AccountMethods);
const dashboard = (changes: Partial<BackendClientDeps> = {}) =>
  createTambMivrenBackendClient(DashboardService, { ...bench.access, ...changes });

test('a signed-in call names its account, team, machine and privacy', async () => {
  const adaId = await bench.signIn('ada@example.test');
  await bench.auth.setSelectedTeamId(7, accountScopeOfPrincipal({ principal: adaId }));
  const me = await dashboard().getMe({}, { headers: { authorization: 'Bearer mine', 'x-request-id': 'r1' } });
  expect(me.email).toBe('ada@example.test');
  expect(await dashboard({ httpVersion: '2' }).getMe({})).toEqual(me);
  const [headers] = await bench.sent('GetMe');
  expect(headers).toMatchObject({
    authorization: recordedBearer(await bench.auth.getValidAccessToken()),
    [backendHeaders.teamId]: '7',
    [backendHeaders.checksum]: createHash('sha256').update(MACHINE_ID).digest('hex') + MACHINE_ID,
    [backendHeaders.clientSource]: 'desktop',
    [backendHeaders.boxNamespace]: 'dev',
    [backendHeaders.ghostMode]: 'true',
    [backendHeaders.requestId]: 'r1',
  });
  const [signIn] = await bench.sent(authPaths.poll);
  expect(signIn).toMatchObject({ [backendHeaders.authClientId]: 'orvo-bot-desktop-dev' });
});

test('the privacy mode is read once, and again after the user has changed it', async () => {
  await bench.signIn('ada@example.test');
  await Promise.all([dashboard().getMe({}), dashboard().getMe({}), dashboard().getTeams({})]);
  expect((await bench.sent('GetUserPrivacyMode')).map((sent) => sent[backendHeaders.ghostMode])).toEqual([
    'true',
  ]);
  await dashboard().setUserPrivacyMode({ privacyMode: PrivacyMode.USAGE_CODEBASE_TRAINING_ALLOWED });
  expect(await readCurrentPrivacyMode(bench.access)).toBe(PrivacyMode.USAGE_CODEBASE_TRAINING_ALLOWED);
  await dashboard().getMe({});
  expect((await bench.sent('GetMe')).map((sent) => sent[backendHeaders.ghostMode])).toEqual([
    'true',
    'true',
    'false',
  ]);
  expect(await bench.sent('GetUserPrivacyMode')).toHaveLength(2);
});

test('calls go out in ghost mode while the privacy mode can’t be read', async () => {
  await bench.signIn('ada@example.test');
  await bench.cloud.control.setFault({ call: 'GetUserPrivacyMode', does: backendRefusal('unavailable') });
  await dashboard().getMe({});
  expect((await bench.sent('GetMe'))[0]).toMatchObject({ [backendHeaders.ghostMode]: 'true' });
  expect(await readCurrentPrivacyMode(bench.access)).toBeUndefined();
});

test('a refused token is refreshed once, and the next call carries the new one', async () => {
  await bench.signIn('ada@example.test');
  const refused = await bench.auth.getValidAccessToken();
  await bench.cloud.control.setFault({ call: 'GetMe', times: 3, does: backendRefusal('unauthenticated') });
  const calls = await Promise.allSettled([1, 2, 3].map(() => dashboard().getMe({})));
  expect(calls).toMatchObject(calls.map(() => ({ reason: { code: Code.Unauthenticated } })));
  await vi.waitFor(async () => expect(await bench.auth.getValidAccessToken()).not.toBe(refused));
  await dashboard().getMe({});
  expect(await bench.sent(authPaths.refresh)).toHaveLength(1);
  const bearers = (await bench.sent('GetMe')).map(({ authorization }) => authorization);
  expect(bearers.at(0)).toBe(recordedBearer(refused));
  expect(bearers.at(-1)).toBe(recordedBearer(await bench.auth.getValidAccessToken()));
  expect(bearers.at(-1)).not.toBe(bearers.at(0));
});

test('ten calls with an expired token make one refresh', async () => {
  await bench.signInLongAgo(bench.auth, 'ada@example.test');
  const answers = await Promise.all(Array.from({ length: 10 }, () => dashboard().getMe({})));
  expect(new Set(answers.map(({ email }) => email))).toEqual(new Set(['ada@example.test']));
  expect(await bench.sent(authPaths.refresh)).toHaveLength(1);
});

test('a call begun for one account never goes out as the next', async () => {
  const bobId = await bench.signIn('bob@example.test');
  await bench.signInLongAgo(bench.auth, 'ada@example.test');
  const status = await bench.auth.getStatus();
  const adaId = status.kind === 'logged-in' ? (status.authId ?? '') : '';
  const adasAccess = backendAccessForSlot(bench.access, adaId);
  const adas = dashboard(adasAccess);
  const inAdasCall = () => runForCaller(adaId, () => dashboard(bench.access).getMe({}));
  const bobScope = accountScopeOfPrincipal({ principal: bobId });

  const refresh = bench.hold(authPaths.refresh);
  const duringRefresh = Promise.allSettled([adas.getMe({}), adasAccess.getTeamId(), inAdasCall()]);
  await refresh.arrived;
  await bench.auth.switchToSavedAccount(bobScope);
  refresh.release();
  for (const outcome of await duringRefresh)
    expect(outcome).toMatchObject({ reason: expect.any(AccountChangedFailure) });
  await expect(adas.getMe({})).rejects.toThrow(AccountChangedFailure);
  await expect(inAdasCall()).rejects.toThrow(AccountChangedFailure);
  expect(await bench.sent('GetMe')).toEqual([]);

  // The team is read after the token, and must not be Bob's by then.
  await bench.auth.switchToSavedAccount(accountScopeOfPrincipal({ principal: adaId }));
  await bench.auth.setSelectedTeamId(7, accountScopeOfPrincipal({ principal: adaId }));
  const slow = dashboard({
    async getAccessToken(options) {
      const accessToken = await bench.access.getAccessToken(options);
      await bench.auth.switchToSavedAccount(bobScope);
      return accessToken;
    },
  });
  await expect(slow.getMe({})).rejects.toThrow(AccountChangedFailure);
  expect(await bench.sent('GetMe')).toEqual([]);
});

const answer = (contentType: string) =>
  ({ kind: 'answer', status: 200, headers: { 'content-type': contentType }, body: 'Hello' }) as const;
test.each([
  ['refuses', backendRefusal('unavailable'), Code.Unavailable],
  ['answers with a page', answer('text/html'), Code.Unknown],
  ['answers garbage', answer('application/proto'), Code.Internal],
  ['hangs up', { kind: 'lose-reply' } as const, Code.Unavailable],
  ['never answers', { kind: 'wait', ms: 60_000 } as const, Code.DeadlineExceeded, 50],
])('a backend that %s fails the one call', async (_, does, code, timeoutMs?: number) => {
  await bench.signIn('ada@example.test');
  await dashboard().getTeams({});
  await bench.cloud.control.setFault({ call: 'GetMe', does });
  await expect(dashboard().getMe({}, { timeoutMs })).rejects.toMatchObject({ name: 'ConnectError', code });
  await bench.cloud.control.clearFaults();
  expect((await dashboard().getMe({})).email).toBe('ada@example.test');
});

test('reads and removals whose answer is lost are repeated; calls that could do harm twice aren’t', async () => {
  await bench.signIn('ada@example.test');
  const loseNext = (call: string) =>
    bench.cloud.control.setFault({ call, times: 1, does: { kind: 'lose-reply' } });
  const getAccessToken = vi.fn(bench.access.getAccessToken);
  const bots = createTambMivrenBackendClient(serviceOf('duzaziru.v1.OrvoBotService', AgentsMethods), {
    ...bench.access,
    getAccessToken,
  });
  await loseNext('DeleteOrvoBotAgent');
  await bots.deleteOrvoBotAgent({ id: botIds.server });
  expect(await bench.sent('DeleteOrvoBotAgent')).toHaveLength(2);
  // The repeat goes out as the same account, whoever is signed in by then.
  expect(getAccessToken).toHaveBeenCalledOnce();
  // Without a lost answer, the caller is told that there is no such Bot.
  await expect(bots.deleteOrvoBotAgent({ id: botIds.server })).rejects.toMatchObject({ code: Code.NotFound });

  await loseNext('GetMe');
  expect((await dashboard().getMe({})).email).toBe('ada@example.test');

  await loseNext('SetUserPrivacyMode');
  await expect(dashboard().setUserPrivacyMode({})).rejects.toMatchObject({ code: Code.Unavailable });
  expect(await bench.sent('SetUserPrivacyMode')).toHaveLength(1);
});

test('repeating a write whose answer was lost doesn’t undo a newer one', async () => {
  await bench.signIn('ada@example.test');
  const loseNext = (call: string) =>
    bench.cloud.control.setFault({ call, times: 1, does: { kind: 'lose-reply' } });
  await loseNext('UpdateAccountName');
  await Promise.all(['Ada Byron', 'Ada King'].map((name) => dashboard().updateAccountName({ name })));
  expect((await dashboard().getMe({})).lastName).toBe('King');

  const BotService = serviceOf('duzaziru.v1.OrvoBotService', DraftsAndApprovalsMethods, VaultMethods);
  const bots = createTambMivrenBackendClient(BotService, bench.access);
  await loseNext('UpdateOrvoBotConnectorSharedSpaceAllowlist');
  await Promise.all([
    bots.updateOrvoBotConnectorSharedSpaceAllowlist({ addServerIds: ['mail'] }),
    bots.updateOrvoBotConnectorSharedSpaceAllowlist({ removeServerIds: ['mail'] }),
  ]);
  expect((await bots.getOrvoBotConnectorSharedSpaceAllowlist({})).serverIds).toEqual([]);

  const secret = { id: botIds.server, name: 'KEY' };
  await loseNext('PutOrvoBotSecret');
  await Promise.all([
    bots.putOrvoBotSecret({ ...secret, value: 'long enough' }),
    bots.deleteOrvoBotSecret(secret),
  ]);
  expect((await bots.listOrvoBotSecrets(secret)).secrets).toEqual([]);
});

test('a write waits only for writes to the same thing, and no longer than its timeout', async () => {
  await bench.signIn('ada@example.test');
  const bots = createTambMivrenBackendClient(
    serviceOf('duzaziru.v1.OrvoBotService', VaultMethods),
    bench.access,
  );
  const put = (name: string, options = {}) =>
    bots.putOrvoBotSecret({ id: botIds.server, name, value: 'long enough' }, options);
  await bench.cloud.control.setFault({ call: 'PutOrvoBotSecret', times: 1, does: { kind: 'hold-reply' } });
  const slow = put('SLOW');
  await expect.poll(() => bench.sent('PutOrvoBotSecret')).toHaveLength(1);
  await put('OTHER');
  await expect(put('SLOW', { timeoutMs: 100 })).rejects.toMatchObject({ code: Code.DeadlineExceeded });
  await bench.cloud.control.clearFaults();
  await slow;
  expect(await bench.sent('PutOrvoBotSecret')).toHaveLength(2);
});

test('without a signed-in account, a call fails with the sign-in’s own error', async () => {
  await expect(dashboard().getMe({})).rejects.toThrow(TambAuthSignInRequiredError);
  await expect(
    dashboard({ authMode: 'anonymous' }).getMe(
      {},
      { headers: { authorization: 'Bearer mine', [backendHeaders.teamId]: '7' } },
    ),
  ).rejects.toMatchObject({ code: Code.Unauthenticated });
  const [headers] = await bench.sent('GetMe');
  expect(headers).toMatchObject({ [backendHeaders.ghostMode]: 'true' });
  expect(headers).not.toHaveProperty('authorization');
  expect(headers).not.toHaveProperty(backendHeaders.teamId);
});

test('a model’s stream uses the Bot’s own token, whose refusal doesn’t affect the user’s session', async () => {
  await bench.signIn('ada@example.test');
  const InferenceService = serviceOf('duzaziru.v1.InferenceService', AccountMethods);
  Object.assign(InferenceService.method.getMe, { name: 'Stream' });
  const onUnauthenticatedResponse = vi.fn<() => void>();
  const client = createTambMivrenBackendClient(InferenceService, {
    ...bench.access,
    onUnauthenticatedResponse,
    getOrvoBotAccessToken: async () => 'bot-token',
    inferenceRequestContext: {
      inferenceProxyJwt: ' $UNSET ',
      workload: 'Grüße',
      jobId: '',
      user: 'ada',
      evalConfigOverrides: {},
    },
  });
  await bench.cloud.control.setFault({ call: 'Stream', does: backendRefusal('unauthenticated') });
  await expect(client.getMe({})).rejects.toMatchObject({ code: Code.Unauthenticated });
  const [headers] = await bench.sent('Stream');
  expect(headers).toMatchObject({
    authorization: recordedBearer('bot-token'),
    'x-mivren-workload': 'Gr%C3%BC%C3%9Fe',
  });
  expect(headers).not.toHaveProperty('x-inference-authentication-jwt');
  expect(headers).not.toHaveProperty('x-mivren-eval-config-overrides');
  expect(onUnauthenticatedResponse).not.toHaveBeenCalled();
});
