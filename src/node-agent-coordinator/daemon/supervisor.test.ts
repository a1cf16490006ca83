import { existsSync, mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import type { DaemonLaunchRequest } from '../../contracts/coordinator/control.ts';
import { APP_VERSION_SETTING, PROXY_FINGERPRINT_SETTING } from '../../contracts/daemon/handoff.ts';
import { localExecStatePaths, readStateFile } from '../../contracts/daemon/stateFiles.ts';
import { createManualClock } from '../../foundation/timing/testing/manualClock.ts';
import { createLocalExecSupervisor } from './supervisor.ts';
import type { SupervisorControl } from './supervisorContext.ts';

function setUp() {
  const folder = mkdtempSync(join(tmpdir(), 'tamb-supervisor-'));
  onTestFinished(() => rmSync(folder, { recursive: true, maxRetries: 5 }));
  const paths = localExecStatePaths(folder);
  const clock = createManualClock();
  const seen: string[] = [];
  const mints = { count: 0, held: Promise.resolve() };
  const resolutions = { count: 0 };
  let launch: DaemonLaunchRequest | undefined;
  const control: SupervisorControl = {
    async resolveGatewayConnection() {
      resolutions.count++;
      return { baseUrl: 'http://box', token: 't', authorizationRefreshAtMs: clock.now() + 3_600_000 };
    },
    async mintLocalExecDaemonCredential() {
      const credential = `c${++mints.count}`;
      await mints.held;
      const userComputer = {
        machineId: 'm',
        credential,
        expiresAtMs: clock.now() + 1e9,
        serverAuthoritative: false,
        accountScope: 'ada',
      };
      return { backendUrl: 'http://backend', credential: 'box', userComputer };
    },
    sealLocalExecFile: async ({ text }) => ({ contents: text, keyId: 'key' }),
    async spawnLocalExecDaemon(request) {
      launch = request;
      seen.push('spawn');
    },
    async terminateProcess() {
      rmSync(paths.discoveryPath);
      seen.push('terminate');
    },
    report: (report) => seen.push('reason' in report ? report.reason : report.kind),
  };
  /** The test's own process plays the daemon. */
  const publish = (fields = {}) => {
    const { [PROXY_FINGERPRINT_SETTING]: proxyFingerprint, [APP_VERSION_SETTING]: appVersion } =
      launch?.env ?? {};
    const record = {
      pid: process.pid,
      startedAt: 1,
      servingAt: clock.now(),
      filesKeyId: 'key',
      generation: 0,
      proxyFingerprint,
      appVersion,
    };
    writeFileSync(paths.discoveryPath, JSON.stringify({ ...record, ...fields }));
  };
  const start = async (env = {}) => {
    const supervisor = createLocalExecSupervisor({
      control,
      folder,
      appVersion: '1.0.0',
      env,
      clock,
      log() {},
    });
    onTestFinished(supervisor.dispose);
    supervisor.start();
    await clock.advance(1);
    return supervisor;
  };
  return { paths, clock, seen, mints, resolutions, publish, start };
}

test.each([
  ['adopted', {}, false, []],
  [
    'left to finish beside a new one after an update',
    // The fingerprint of no proxy, the same in all versions.
    { appVersion: '0.9.0', proxyFingerprint: '4f53cda18c2baa0c' },
    false,
    ['spawn'],
  ],
  ['replaced when it has another key', { filesKeyId: 'old' }, false, ['terminate', 'spawn']],
  ['replaced after an account has left', {}, true, ['terminate', 'spawn']],
])('a running daemon is %s', async (_, fields, hasAccountLeft, wanted) => {
  const { paths, seen, publish, start } = setUp();
  (await start()).dispose();
  publish(fields);
  if (hasAccountLeft) writeFileSync(paths.accountRetireMarkerPath, '{}');
  await start();
  expect(seen).toEqual(['spawn', ...wanted]);
});

test('a running daemon is replaced once a file asks for the system’s proxy', async () => {
  const { paths, seen, publish, start } = setUp();
  const home = dirname(paths.discoveryPath);
  (await start({ HOME: home })).dispose();
  publish();
  mkdirSync(join(home, '.config/orvo-bot'), { recursive: true });
  writeFileSync(join(home, '.config/orvo-bot/network.json'), '{"systemProxy":true}');
  await start({ HOME: home });
  expect(seen).toEqual(['spawn', 'terminate', 'spawn']);
});

test('a daemon that never comes up is given up, which is reported once', async () => {
  const { clock, seen, start } = setUp();
  await start();
  await clock.advance(300_000);
  expect(seen).toEqual([...Array<string>(6).fill('spawn'), 'respawn_limit']);
});

test('parking keeps the daemon without the box; pausing the client stops it', async () => {
  const { paths, seen, publish, start } = setUp();
  const supervisor = await start();
  publish();
  const isAway = () => (readStateFile(paths.supervisorHeartbeatPath) as { isAway: boolean }).isAway;
  await supervisor.setPaused('away');
  expect(isAway()).toBe(true);
  await supervisor.setPaused('unpaused');
  expect(isAway()).toBe(false);
  await supervisor.setPaused('away-park');
  expect(Object.keys(readStateFile(paths.credentialPath) as object)).toEqual(['backendUrl', 'userComputer']);
  expect([existsSync(paths.connectionPath), seen]).toEqual([false, ['spawn']]);
  await supervisor.setPaused('client-pause');
  await supervisor.setPaused('unpaused');
  await vi.waitFor(() => expect(seen).toEqual(['spawn', 'terminate', 'spawn']));
  expect(readStateFile(paths.credentialPath)).toMatchObject({ credential: 'box' });
});

test('the way to the box is asked for only when it may have changed', async () => {
  const { paths, clock, resolutions, publish, start } = setUp();
  const supervisor = await start();
  publish();
  await clock.advance(60_000);
  expect(resolutions.count).toBe(1);
  supervisor.noteBoxConnected();
  await clock.advance(1);
  expect(resolutions.count).toBe(2);
  rmSync(paths.connectionPath);
  await clock.advance(10_000);
  expect([resolutions.count, existsSync(paths.connectionPath)]).toEqual([3, true]);
  await clock.advance(3_600_000);
  expect(resolutions.count).toBe(4);
});

test('a credential that the backend refused is minted anew', async () => {
  const { paths, clock, publish, start } = setUp();
  await start();
  publish({ rejectedAccountScopes: ['ada'] });
  await clock.advance(10_000);
  expect(readStateFile(paths.credentialPath)).toMatchObject({ userComputer: { credential: 'c2' } });
});

test.each(['a pause', 'the account’s leaving'])(
  'a credential that is minted after %s isn’t written, and starts no daemon',
  async (what) => {
    const { paths, clock, seen, mints, start } = setUp();
    const minted = Promise.withResolvers<void>();
    mints.held = minted.promise;
    const supervisor = await start();
    if (what === 'a pause') await supervisor.setPaused('client-pause');
    else writeFileSync(paths.accountRetireMarkerPath, '{}');
    minted.resolve();
    await clock.advance(1);
    expect([existsSync(paths.credentialPath), seen]).toEqual([false, []]);
  },
);
