import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { UnsecuredJWT } from 'jose';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { realClock } from '../../../foundation/clock.ts';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import { backendRefusal } from '../../../local-cloud/serving/faults.ts';
import type { AuthStatus } from '../../../contracts/host/authStatus.ts';
import { exposuresPath } from '../../../contracts/host/backendWire.ts';
import { PrivacyMode } from '../../../proto/duzaziru/v1/account_pb.js';
import { dashboardClient } from '../account-data/dashboard.ts';
import { type BackendBench, openBackendBench } from '../backend/testing/backendBench.ts';
import { openCacheFiles } from './cacheFiles.ts';
import { createExperimentsService, type ExperimentsOptions } from './experimentsService.ts';
import type { Exposure } from './exposureLog.ts';
import { createExposureSender } from './sendExposures.ts';

let bench: BackendBench;
const running: { dispose(): Promise<void> }[] = [];
beforeEach(async () => {
  bench = await openBackendBench();
});
afterEach(async () => {
  await Promise.all(running.splice(0).map((service) => service.dispose()));
  await bench.close();
});

const call = 'BootstrapStatsig';
const signedIn = (authId: string): AuthStatus => ({ kind: 'logged-in', authId, profileReady: true });
const decided = (userID: string | undefined, gates: object, more: object = {}) =>
  JSON.stringify({ user: { ...(userID && { userID }) }, gates, configs: {}, experiments: {}, ...more });
const answering = (config: unknown) => ({ kind: 'answer', status: 200, body: { config } }) as const;

function open(changes: Partial<ExperimentsOptions> = {}) {
  const exposed: Exposure[] = [];
  const problems: string[] = [];
  const service = createExperimentsService({
    access: bench.access,
    files: openCacheFiles(bench.folder),
    isDevBuild: false,
    async sendExposures(exposures) {
      exposed.push(...exposures);
    },
    log: (kind) => void problems.push(kind),
    ...changes,
  });
  running.push(service);
  return { ...service, exposed, problems };
}

test('what the backend has decided holds from the first moment of the next start', async () => {
  const adaId = await bench.signIn('ada@example.test');
  const config = decided(adaId, { tamb_mcp_apps: true, orvo_bot_user_team_scope: true });
  await bench.cloud.control.setFault({ call, times: 1, does: answering(config) });
  const first = open();
  first.noteAuthStatus(signedIn(adaId));
  first.start();
  expect(first.getRendererSnapshot()).toMatchObject({
    isInitialized: false,
    hasAuthenticatedBootstrap: false,
  });
  expect(await first.waitForHydratedStatsigUserId()).toBe(true);
  expect(first.getRendererSnapshot()).toMatchObject({
    isInitialized: true,
    hasAuthenticatedBootstrap: true,
    accountSlot: adaId,
    featureGates: { tamb_mcp_apps: true, tamb_pitman: false },
  });
  expect(first.getRendererSnapshot().featureGates).not.toHaveProperty('orvo_bot_user_team_scope');
  expect(first.checkFeatureGate('orvo_bot_user_team_scope')).toBe(true);
  await first.dispose();
  expect(readFileSync(join(bench.folder, 'experiments.json'), 'utf8')).toContain('tamb_mcp_apps');

  await bench.cloud.control.setFault({ call, does: backendRefusal('unavailable') });
  const next = open();
  next.noteAuthStatus(signedIn(adaId));
  next.start();
  expect(next.checkFeatureGate('tamb_mcp_apps')).toBe(true);
  // This gate does harm when it is wrong, and the last run's answer may be outdated.
  expect(next.checkFeatureGate('orvo_bot_user_team_scope')).toBe(false);
  await next.whenReady();
  expect(next.problems).toEqual(['bootstrap_failed']);
  expect(next.checkFeatureGate('tamb_mcp_apps')).toBe(true);
});

test.each([
  ['a page', { kind: 'answer', status: 200, body: '<h1>Welcome</h1>' } as const],
  ['no text', answering(7)],
  ['no JSON', answering('{"user"')],
  ['nothing decided', answering('{}')],
  ['nonsense', answering(JSON.stringify({ user: 7, gates: { tamb_mcp_apps: 'no' }, experiments: [1] }))],
  ['a refusal', backendRefusal('resource_exhausted', { retryAfterSeconds: 3600 })],
])('the app stays usable when the backend answers with %s', async (_, does) => {
  await bench.cloud.control.setFault({ call, does });
  const service = open();
  service.start();
  await service.whenReady();
  expect(service.checkFeatureGate('tamb_mcp_apps')).toBe(false);
  // Otherwise messages to a teammate's Bot would go into its owner's conversation.
  expect(service.checkFeatureGate('orvo_bot_multiplayer')).toBe(true);
  expect(service.getDynamicConfig('tamb_usage_breakdown')).toEqual({ enabled: true });
  expect(service.getRendererSnapshot().inviteTeammatesPlacement).toBe('control');
  await bench.cloud.control.clearFaults();
  const config = decided(undefined, { tamb_mcp_apps: true });
  await bench.cloud.control.setFault({ call, does: answering(config) });
  await service.refresh();
  expect(service.checkFeatureGate('tamb_mcp_apps')).toBe(true);
});

test('the next account doesn’t get the last one’s gates and experiments', async () => {
  const experiments = {
    orvo_bot_shopping_try_on: { groupName: 'treatment', value: { enabled: true } },
  };
  const adaId = await bench.signIn('ada@example.test');
  const gates = { tamb_messages_tools: true, orvo_bot_multiplayer: false };
  const adas = decided(adaId, gates, { experiments });
  await bench.cloud.control.setFault({ call, times: 1, does: answering(adas) });
  const service = open();
  service.noteAuthStatus(signedIn(adaId));
  service.start();
  await service.waitForHydratedStatsigUserId();
  expect(service.logExperimentExposure('orvo_bot_shopping_try_on')).toBe(true);
  expect(service.getRendererSnapshot().featureGates.orvo_bot_multiplayer).toBe(false);

  const bobId = await bench.signIn('bob@example.test');
  service.noteAuthStatus(signedIn(bobId));
  expect(service.isAuthenticatedBootstrapPending()).toBe(true);
  expect(service.checkFeatureGate('tamb_messages_tools')).toBe(false);
  expect(service.getRendererSnapshot()).toMatchObject({
    accountSlot: null,
    featureGates: { orvo_bot_multiplayer: true },
  });
  expect(service.logExperimentExposure('orvo_bot_shopping_try_on')).toBe(false);
  await service.whenOfAccount();
  expect(service.isAuthenticatedBootstrapPending()).toBe(false);
  expect(service.exposed.map(({ kind, userId }) => [kind, userId])).toEqual([
    ['hydrated', adaId],
    ['experiment', adaId],
    ['hydrated', expect.any(String)],
  ]);

  // Ada's gates are known already, except those that do harm when they are outdated.
  service.noteAuthStatus(signedIn(adaId));
  expect(service.logExperimentExposure('orvo_bot_shopping_try_on')).toBe(true);
  expect(service.checkFeatureGate('tamb_messages_tools')).toBe(false);
});

test('a late answer for one account changes nothing after switching back to another', async () => {
  const adaId = await bench.signIn('ada@example.test');
  const bobId = await bench.signIn('bob@example.test');
  const answers = [decided(adaId, { tamb_mcp_apps: true }), decided(bobId, {})];
  const late = Promise.withResolvers<void>();
  let caller = adaId;
  const service = open({
    access: {
      ...bench.access,
      getAccessToken: async () => new UnsecuredJWT({ sub: caller }).encode(),
      getTeamId: async () => undefined,
      async fetch() {
        const config = answers.shift() ?? decided(adaId, { tamb_mcp_apps: true });
        if (config.includes(bobId)) await late.promise;
        return Response.json({ config });
      },
    },
  });
  service.noteAuthStatus(signedIn(adaId));
  service.start();
  await service.waitForHydratedStatsigUserId();
  caller = bobId;
  service.noteAuthStatus(signedIn(bobId));
  await expect.poll(() => answers).toEqual([]);
  caller = adaId;
  service.noteAuthStatus(signedIn(adaId));
  late.resolve();
  await service.refresh();
  expect(service.checkFeatureGate('tamb_mcp_apps')).toBe(true);
  expect(service.isAuthenticatedBootstrapPending()).toBe(false);
});

test('an account keeps its gates when its token is out of reach for a moment', async () => {
  const adaId = await bench.signIn('ada@example.test');
  const config = decided(adaId, { orvo_bot_multiplayer: true });
  await bench.cloud.control.setFault({ call, times: 1, does: answering(config) });
  let isReachable = true;
  const service = open({
    access: {
      ...bench.access,
      getAccessToken: (options) =>
        isReachable ? bench.access.getAccessToken(options) : Promise.reject(new Error('unavailable')),
    },
  });
  service.noteAuthStatus(signedIn(adaId));
  service.start();
  await service.waitForHydratedStatsigUserId();
  isReachable = false;
  await service.refresh();
  expect(service.problems).toContain('bootstrap_anonymous');
  // Without this gate, messages to a teammate's Bot would go into its owner's conversation.
  expect(service.getRendererSnapshot()).toMatchObject({
    hasAuthenticatedBootstrap: true,
    featureGates: { orvo_bot_multiplayer: true },
  });
});

test('gates that are off for signed-out users don’t stay off after a sign-in, even without a token', async () => {
  const config = decided(undefined, { orvo_bot_multiplayer: false });
  await bench.cloud.control.setFault({ call, does: answering(config) });
  const getAccessToken = () => Promise.reject(new Error('unavailable'));
  const service = open({ access: { ...bench.access, getAccessToken } });
  service.start();
  await service.whenReady();
  service.noteAuthStatus(signedIn(await bench.signIn('ada@example.test')));
  await service.whenOfAccount();
  expect(service.checkFeatureGate('orvo_bot_multiplayer')).toBe(true);
});

test.each([
  ['in a development build', true, '{"tamb_usage_breakdown":{"enabled":false}}', { enabled: false }, true],
  ['in the packaged app', false, '{"tamb_usage_breakdown":{"enabled":false}}', { enabled: true }, false],
  ['with another type of value', true, '{"tamb_usage_breakdown":{"enabled":"no"}}', { enabled: true }, true],
  ['with an unknown key', true, '{"tamb_usage_breakdown":{"enabled":false,"x":1}}', { enabled: true }, true],
])('overrides apply, or not, %s', async (_, isDevBuild, dynamicConfigOverrides, config, isGateOn) => {
  writeFileSync(join(bench.folder, 'gate-overrides.json'), '{"tamb_pitman":true,"unknown":true}');
  const service = open({
    isDevBuild,
    dynamicConfigOverrides,
    featureGateOverrides: new Map([['tamb_mcp_apps', true]]),
  });
  expect(service.getDynamicConfig('tamb_usage_breakdown')).toEqual(config);
  expect([service.checkFeatureGate('tamb_pitman'), service.checkFeatureGate('tamb_mcp_apps')]).toEqual([
    isGateOn,
    isGateOn,
  ]);
  expect(service.checkFeatureGate('unknown')).toBe(false);
  service.applyFeatureFlagOverrideCommand({ kind: 'set', name: 'tamb_messages_tools', value: true });
  expect(service.checkFeatureGate('tamb_messages_tools')).toBe(false);
});

test('a developer can join a group of an experiment, but only with values that the app understands', async () => {
  const service = open({ isDevBuild: true });
  const set = (value: string) =>
    service.applyExperimentOverrideCommand({
      kind: 'set',
      experiment: 'model_picker_experiments',
      param: 'effort_first_variant',
      value,
    });
  service.start();
  await service.whenReady();
  // Nobody is signed in, which isn't reported as a problem.
  expect(service.problems).toEqual([]);
  set('treatment');
  const reading = () => service.readExperiment('model_picker_experiments');
  expect(reading()).toMatchObject({ groupName: 'override', value: { effort_first_variant: 'treatment' } });
  expect(service.logExperimentExposure('model_picker_experiments')).toBe(false);
  set('unheard-of');
  expect(reading()).toMatchObject({ groupName: null, value: { effort_first_variant: 'control' } });
  const panel = service.getRendererSnapshot().experimentsDevPanel;
  expect(panel?.items.find(({ name }) => name === 'model_picker_experiments')?.params).toContainEqual({
    name: 'effort_first_variant',
    value: 'control',
    defaultValue: 'control',
    override: 'unheard-of',
  });
});

test('an unavailable backend is asked again, but no sooner than its Retry-After allows', async () => {
  const clock = createManualClock();
  const answers = [
    () => Promise.reject(new TypeError('fetch failed')),
    async () => new Response('', { status: 429, headers: { 'retry-after': '600' } }),
    async () => Response.json({ config: decided(undefined, { tamb_mcp_apps: true }) }),
  ];
  const service = open({
    clock,
    access: {
      ...bench.access,
      fetch: () => (answers.shift() ?? (() => Promise.reject(new Error('too many'))))(),
    },
  });
  service.start();
  await clock.advance(10_000);
  expect(answers).toHaveLength(1);
  await clock.advance(590_000);
  expect(answers).toHaveLength(1);
  await clock.advance(20_000);
  expect(service.checkFeatureGate('tamb_mcp_apps')).toBe(true);
});

test('exposures are sent to the backend, unless the user’s privacy mode forbids storage', async () => {
  const adaId = await bench.signIn('ada@example.test');
  const service = open({ sendExposures: createExposureSender(bench.access, realClock) });
  const sent = async () => (await bench.cloud.control.calls({ call: exposuresPath })).map(({ body }) => body);
  service.noteAuthStatus(signedIn(adaId));
  service.start();
  const exposure = { kind: 'hydrated', userId: expect.any(String), atMs: expect.any(Number) };
  await expect.poll(sent).toMatchObject([{ exposures: [exposure] }]);
  await dashboardClient(bench.access).setUserPrivacyMode({ privacyMode: PrivacyMode.NO_STORAGE });
  service.checkFeatureGate('tamb_mcp_apps');
  await service.dispose();
  expect(await sent()).toHaveLength(1);
});
