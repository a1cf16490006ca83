import { expect, test, vi } from 'vitest';
import { createRuntimeDouble } from '../../desktop-runtime/double/runtimeDouble.ts';
import { getTambBackendClientHeaders } from '../../foundation/model/addresses/clientEnvironment.ts';
import { boxComputerChildEnv } from './boxComputer.ts';
import { readDesktopEnvironment } from './desktopEnvironment.ts';
import { refuseIsolatedRequests } from './isolatedRequests.ts';

const read = (env: Record<string, string>, facts = {}) =>
  readDesktopEnvironment(env, createRuntimeDouble({ facts }).runtime);

test('an unconfigured app reports its real version to its child processes and the backend', () => {
  const environment = read({ TAMB_LAB: 'true', TAMB_BACKEND_URL: '' }, { appVersion: '2.1.0' });
  expect(environment).toMatchObject({
    packaged: true,
    labBuild: false,
    loginBrowserWaitOverrideMs: Number.NaN,
    childProcessEnvironment: { TAMB_PACKAGED: '1', TAMB_CLIENT_APP_VERSION: '2.1.0' },
  });
  expect(environment.backend.backendUrl).toMatch(/\.invalid$/);
  expect(getTambBackendClientHeaders(environment.backend)).toEqual({
    'x-mivren-client-source': 'desktop',
    'x-mivren-client-version': '2.1.0',
    'x-mivren-client-os': 'linux',
  });
});

test('only an unpackaged app can reach the development sites', () => {
  const env = { TAMB_DEV_SITES_URL: 'http://127.0.0.1:4000/sites' };
  expect(read(env, { isPackaged: true }).devSitesUrl).toBeNull();
  expect(read(env, { isPackaged: false }).devSitesUrl?.port).toBe('4000');
});

test('a packaged app has no switch that opens it to a developer', () => {
  const names = ['CAPABILITY', 'IS_VELTAMORD_USER', 'ALLOW_ACCOUNT_REBIND', 'RENDER_TRACES', 'IDENTITY_KEYS'];
  const env = Object.fromEntries(names.map((name) => [`TAMB_DEV_${name}`, '1']));
  const openIn = (isPackaged: boolean) => {
    const { devCapability, devIsVeltamordUser, devAllowAccountRebind, devTracesPages, devIdentityKeys } =
      read(env, { isPackaged });
    return [devCapability, devIsVeltamordUser, devAllowAccountRebind, devTracesPages, devIdentityKeys].filter(
      Boolean,
    ).length;
  };
  expect([openIn(true), openIn(false)]).toEqual([0, names.length]);
});

test.each([
  [{ TAMB_DISABLE_TELEMETRY: '1' }, { telemetryDisabled: true, analyticsOptedOut: true }],
  [{ TAMB_DISABLE_ANALYTICS: '1' }, { telemetryDisabled: false, analyticsOptedOut: true }],
  [{ TAMB_DISABLE_UPDATES: 'yes' }, { updatesDisabled: false }],
  [
    { TAMB_FEATURE_GATE_OVERRIDES: 'a=true, b=false,c=,d' },
    { featureGateOverrides: new Map(Object.entries({ a: true, b: false })) },
  ],
  [{ TAMB_RESTART_EXIT_CODE: '75' }, { restartExitCode: 75 }],
  [{ TAMB_RESTART_EXIT_CODE: 'soon' }, { restartExitCode: undefined }],
  [{ TAMB_HOST_GATEWAY_URL: 'http://box.example:80' }, { devBoxControlPlane: null }],
  [
    { TAMB_HOST_GATEWAY_URL: ' http://127.0.0.1:7070 ', TAMB_BOX_IMAGE: 'registry.example/box' },
    { devBoxControlPlane: { gatewayUrl: 'http://127.0.0.1:7070', imageIsPullable: true } },
  ],
])('reads the environment %o', (env, expected) => {
  expect(read(env, { isPackaged: false })).toMatchObject(expected);
});

test('an unusable backend address fails when it is read, not at the start', () => {
  const { backend } = read({ TAMB_BACKEND_URL: 'file:///etc' });
  expect(() => backend.backendUrl).toThrow('http:// or https://');
});

const isolated = {
  TAMB_ISOLATED_DEPLOYMENT: '1',
  TAMB_BACKEND_URL: 'https://api.tenant.example',
  TAMB_MIVREN_WEBSITE_URL: 'https://tenant.website.example/',
};

test.each([
  [{ ...isolated, TAMB_BACKEND_URL: 'api.tenant.example' }, /needs TAMB_BACKEND_URL or/],
  [{ ...isolated, TAMB_MIVREN_WEBSITE_URL: '' }, /needs TAMB_MIVREN_WEBSITE_URL or/],
])('an isolated deployment without its addresses doesn’t start', (env, message) => {
  expect(() => read(env)).toThrow(message);
});

test('no request leaves an isolated deployment', () => {
  const { runtime, partition } = createRuntimeDouble();
  const deployment = readDesktopEnvironment(isolated, runtime).isolatedDeployment!;
  const log = vi.fn();
  refuseIsolatedRequests({ log, deployment, onSessionCreated: runtime.partitions.onCreated });
  runtime.partitions.named('canvas');
  const asks = [
    ['https://api.tenant.example/v1', true],
    ['https://box-7.tenant.example', true],
    ['wss://box-7.tenant.example/events', true],
    ['https://tenant.website.example/login', true],
    ['https://app.tamb.invalid/index.html', true],
    ['http://127.0.0.1:9000', true],
    ['data:text/plain,x', true],
    ['http://box-7.tenant.example', false],
    ['https://other.website.example', false],
    ['https://eviltenant.example', false],
    ['wss://elsewhere.example/socket', false],
    ['https://other.website.example/again', false],
  ] as const;
  for (const [url, isAllowed] of asks)
    expect([url, partition('canvas').admitsRequest(url)]).toEqual([url, isAllowed]);
  const refused = asks.flatMap(([url, isAllowed]) => (isAllowed ? [] : [new URL(url).origin]));
  expect(log.mock.calls.map(([line]) => line.split('origin=')[1])).toEqual([...new Set(refused)]);
});

test('an isolated deployment on the public backend refuses the other hosts of its domain', () => {
  const { isolatedDeployment } = read({ ...isolated, TAMB_BACKEND_URL: 'https://api.mivren.invalid' });
  expect(isolatedDeployment?.refuses('https://other.mivren.invalid')).toBe(true);
});

test('the helper of a shared box computer uses that one’s Docker, never the user’s own', () => {
  const own = { DOCKER_HOST: 'unix:///home/ada/docker.sock', PATH: '/bin' };
  const childOf = (env: Record<string, string>) => {
    const { childProcessEnvironment, boxComputer } = read({ ...own, ...env });
    return boxComputerChildEnv(childProcessEnvironment, boxComputer.runtime);
  };
  expect(childOf({})).toMatchObject({ ...own, TAMB_BOX_COMPUTER: '1' });
  const shared = childOf({ TAMB_BOX_COMPUTER_CONTAINER: 'box' });
  expect(shared).toMatchObject({
    PATH: '/bin',
    BOX_COMPUTER_BACKEND: 'shared-docker',
    BOX_COMPUTER_SHARED_CONTAINER_NAME: 'box',
  });
  expect(shared).not.toHaveProperty('DOCKER_HOST');
  const remote = { TAMB_BOX_COMPUTER_CONTAINER: 'box', TAMB_BOX_COMPUTER_DOCKER_HOST: 'tcp://10.0.0.2' };
  expect(childOf(remote)).toMatchObject({ DOCKER_HOST: 'tcp://10.0.0.2' });
});
