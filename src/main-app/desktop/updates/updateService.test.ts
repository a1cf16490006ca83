import { existsSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import type { UpdateStatus, UpdateTrack } from '../../../contracts/host/updateStatus.ts';
import { type Clock, realClock } from '../../../foundation/clock.ts';
import { HOUR_MS } from '../../../foundation/timing/durations.ts';
import type { UpdateHabits } from '../../../local-cloud/updates/habits.ts';
import { type LocalCloud, startLocalCloud } from '../../../local-cloud/startLocalCloud.ts';
import { createUpdateApplyMarker } from './records/applyMarker.ts';
import { createUpdateFeed } from './download/updateFeed.ts';
import type { UpdateApplyReport, UpdateCheckReport } from './records/updateReports.ts';
import { createAppImageUpdater } from './installers/appImageUpdater.ts';
import { createWindowsInstallerUpdater } from './installers/windowsInstaller.ts';
import { createParkedBuilds } from './installers/parkedBuilds.ts';
import type { UpdateOptions, UserWork } from './updateContext.ts';
import type { UpdatePolicy } from './updatePolicy.ts';
import { createUpdateService } from './updateService.ts';

let cloud: LocalCloud;
beforeAll(async () => void (cloud = await startLocalCloud()));
afterAll(() => cloud.stop());
beforeEach(() => cloud.control.clearFaults());

const offer = (updates: UpdateHabits) => cloud.control.setHabits({ updates });

/** Retries and polls come at once; what waits for longer waits for ever. */
const hasty: Clock = {
  ...realClock,
  schedule: (delayMs, run) => (delayMs > 2000 ? { dispose() {} } : realClock.schedule(1, run)),
};

/**
 * An AppImage in a folder of its own, which is started in one version after the other. Only a test whose feed never
 * answers sets a short deadline: on a busy machine, an answer can take a second.
 */
function installed(checkDeadlineMs = 20_000) {
  const folder = mkdtempSync(join(tmpdir(), 'updates-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const appImagePath = join(folder, 'Orvo.AppImage');
  writeFileSync(appImagePath, 'old');
  const chosen: { track: UpdateTrack | null } = { track: null };
  const policy: UpdatePolicy = {
    managedTrack: null,
    unlocksInternalTracks: false,
    minimumVersion: null,
    longestBuildAgeDays: null,
    isLive: true,
  };

  const start = (currentVersion: string, more: Partial<UpdateOptions> = {}) => {
    const quitApp = vi.fn();
    const relaunch = vi.fn();
    const user: { work: UserWork; inflight: number; isAway: boolean } = {
      work: 'none',
      inflight: 0,
      isAway: true,
    };
    const seen: UpdateStatus[] = [];
    const checks: UpdateCheckReport[] = [];
    const applies: UpdateApplyReport[] = [];
    const appImage = createAppImageUpdater({ appImagePath, log() {}, relaunch, relaunchArgs: [], quitApp });
    const updater = createUpdateService({
      clock: hasty,
      feed: createUpdateFeed({
        fetch,
        feedBaseUrl: `${cloud.addresses.backend}/updates`,
        platform: 'linux',
        arch: 'x64',
        currentVersion,
        getMachineId: async () => 'machine',
        checkDeadlineMs,
      }),
      fetch,
      isOnline: () => true,
      disabledReason: null,
      currentVersion,
      buildDefaultTrack: null,
      delivery: 'feed',
      createInstaller: (context) => createParkedBuilds(context, { appImage }),
      stagingPrefix: appImage.stagingFolderPrefix,
      marker: createUpdateApplyMarker(join(folder, 'mark.json')),
      settings: {
        getUpdateTrackOverride: () => chosen.track,
        setUpdateTrackOverride: (track) => void (chosen.track = track ?? null),
        getAutoUpdateWhenIdle: () => true,
        setAutoUpdateWhenIdle() {},
      },
      readPolicy: () => policy,
      idleRelaunchSignals: {
        probeHostIdle: async () => user.work === 'none',
        getScreensaverActive: async () => false,
        getScreenLocked: () => user.isAway,
        getSystemIdleSeconds: () => 0,
      },
      readUserWork: () => user.work,
      readLocalExecInflightCount: async () => user.inflight,
      keepLocalExecWork() {},
      reports: {
        reportCheck: (report) => void checks.push(report),
        reportApply: (report) => void applies.push(report),
        reportOutcome() {},
      },
      onStatus: (status) => void seen.push(status),
      log() {},
      ...more,
    });
    updater.start();
    onTestFinished(updater.dispose);
    const quit = () => {
      const means = updater.noteQuitBegan();
      updater.dispose();
      updater.applyStagedOnQuit();
      return means;
    };
    return { updater, user, seen, checks, applies, quit, quitApp, relaunch };
  };
  return {
    start,
    policy,
    chosen,
    files: () => readdirSync(folder).filter((name) => name !== 'mark.json'),
    content: () => readFileSync(appImagePath, 'utf8').slice(0, 60),
  };
}

test('an interrupted download is completed, replaces the app at the quit, and is confirmed at the next start', async () => {
  await offer({ version: '2.0.0', cuts: 1 });
  const app = installed();
  const first = app.start('1.0.0');
  expect((await first.updater.checkForUpdates('explicit')).state).toEqual({
    type: 'ready',
    version: '2.0.0',
  });
  const shown = first.seen.map(({ state }) => state.type);
  expect(Array.from(new Set(shown))).toEqual(['checking', 'available', 'downloading', 'staging', 'ready']);

  expect(await first.updater.quitAndInstall('1.9.0')).toEqual({ status: 'superseded' });
  expect(await first.updater.quitAndInstall('2.0.0')).toEqual({ status: 'requested' });
  expect(first.quitApp).toHaveBeenCalledOnce();
  expect(app.content()).toBe('old');
  expect(first.quit()).toEqual({ installsUpdate: true, isRestart: true });
  expect(app.content()).toContain('version 2.0.0');
  expect(app.files()).toEqual(['Orvo.AppImage']);
  expect(first.relaunch).toHaveBeenCalledOnce();

  const second = app.start('2.0.0');
  expect(second.applies).toMatchObject([
    { outcome: 'spawned' },
    { outcome: 'confirmed', trigger: 'explicit' },
  ]);
  const upToDate = { type: 'idle', lastCheck: { result: 'up-to-date' } };
  expect((await second.updater.checkForUpdates('explicit')).state).toEqual(upToDate);
  const third = app.start('2.1.0');
  expect(third.applies).toEqual([]);
  expect((await third.updater.checkForUpdates('explicit')).state).toEqual(upToDate);
});

test('a plain quit installs the new version too, without starting it', async () => {
  await offer({ version: '2.0.0' });
  const app = installed();
  const { updater, quit, relaunch } = app.start('1.0.0');
  await updater.checkForUpdates('startup');
  expect(quit()).toEqual({ installsUpdate: false, isRestart: false });
  expect([app.content(), app.files()]).toEqual([expect.stringContaining('version 2.0.0'), ['Orvo.AppImage']]);
  expect(relaunch).not.toHaveBeenCalled();
  expect(app.start('2.0.0').applies).toMatchObject([
    { outcome: 'spawned' },
    { outcome: 'confirmed', trigger: 'quit' },
  ]);
});

test.each<[string, UpdateHabits, { status: number } | 'hang' | null, string]>([
  ['another file than it says', { version: '2.0.0', digest: 'wrong' }, null, 'installer_signature_invalid'],
  ['a file without a digest', { version: '2.0.0', digest: 'missing' }, null, 'installer_signature_invalid'],
  ['a version that is a path', { version: '../../2.0.0' }, null, 'feed_malformed'],
  ['a failure', { version: '2.0.0' }, { status: 500 }, 'feed_http_status'],
  ['nothing at all', { version: '2.0.0' }, 'hang', 'feed_fetch_failed'],
])('a feed that gives %s changes nothing', async (_, updates, fault, kind) => {
  await offer(updates);
  if (fault)
    await cloud.control.setFault({
      call: '/updates/latest',
      does: fault === 'hang' ? { kind: 'hold-reply' } : { kind: 'answer', ...fault },
    });
  const app = installed(fault === 'hang' ? 500 : undefined);
  const { updater, checks, quit } = app.start('1.0.0');
  expect((await updater.checkForUpdates('explicit')).state).toMatchObject({
    type: 'idle',
    lastCheck: { result: 'error', failure: { kind } },
  });
  expect(checks.at(-1)).toMatchObject({ result: 'error', trigger: 'explicit', seq: 1 });
  quit();
  expect([app.content(), app.files()]).toEqual(['old', ['Orvo.AppImage']]);
});

test('no restart cuts off a call, a prompt on its way or a Bot’s command', async () => {
  await offer({ version: '2.0.0' });
  const { updater, user, quitApp } = installed().start('1.0.0');
  await updater.checkForUpdates('startup');
  const restart = (trigger?: 'idle') => updater.quitAndInstall('2.0.0', trigger);
  const busy = { status: 'not-ready', isUserBusy: true };

  user.work = 'talking';
  expect(await restart()).toEqual(busy);
  user.work = 'sending';
  expect(await restart('idle')).toEqual({ status: 'not-ready' });
  user.work = 'none';
  user.inflight = 1;
  expect(await restart('idle')).toEqual({ status: 'not-ready' });

  // A call begins while a command is waited for.
  const early = restart();
  user.work = 'talking';
  user.inflight = 0;
  expect(await early).toEqual(busy);
  expect(quitApp).not.toHaveBeenCalled();

  user.work = 'sending';
  const asked = [restart(), restart()];
  user.work = 'none';
  expect(await Promise.all(asked)).toEqual([{ status: 'requested' }, { status: 'requested' }]);
  expect(quitApp).toHaveBeenCalledOnce();
});

test('a build that the feed takes back is neither installed nor kept', async () => {
  await offer({ version: '2.0.0' });
  const app = installed();
  const { updater, quit } = app.start('1.0.0');
  await updater.checkForUpdates('startup');
  await offer({});
  expect((await updater.checkForUpdates('periodic')).state).toMatchObject({ type: 'idle' });
  expect(await updater.quitAndInstall('2.0.0')).toEqual({ status: 'not-ready' });
  quit();
  expect([app.content(), app.files()]).toEqual(['old', ['Orvo.AppImage']]);
});

test('a staged build can still be installed while the next one can’t be downloaded', async () => {
  await offer({ version: '2.0.0' });
  const { updater, quitApp } = installed().start('1.0.0');
  await updater.checkForUpdates('startup');
  await offer({ version: '3.0.0', digest: 'wrong' });
  expect((await updater.checkForUpdates('periodic')).state).toMatchObject({
    type: 'ready',
    version: '2.0.0',
    lastCheck: { result: 'error' },
  });
  expect(await updater.quitAndInstall('2.0.0', 'idle')).toEqual({ status: 'not-ready' });
  expect(await updater.quitAndInstall('2.0.0')).toEqual({ status: 'requested' });
  expect(quitApp).toHaveBeenCalledOnce();
});

test('choosing another track ends the download for the previous one', async () => {
  await offer({ version: '2.0.0', downloadMs: 60_000 });
  const app = installed();
  const { updater, seen, checks } = app.start('1.0.0');
  const first = updater.checkForUpdates('startup');
  await vi.waitFor(() => expect(seen.at(-1)?.state).toMatchObject({ type: 'downloading' }));
  await offer({ version: '3.0.0', track: 'nightly' });
  const status = updater.setTrackOverride('nightly');
  expect(status).toMatchObject({ currentTrack: 'nightly', state: { type: 'checking' } });
  await first;
  await vi.waitFor(() => expect(updater.getStatus().state).toEqual({ type: 'ready', version: '3.0.0' }));
  expect(checks.map(({ action, trigger }) => `${trigger} ${action}`)).toEqual([
    'startup started',
    'track_change started',
    'startup superseded',
    'track_change result',
  ]);
});

test('a restricted track is left once it is known to be locked for the user', () => {
  const { start, chosen, policy } = installed();
  chosen.track = 'dogfood';
  policy.isLive = false;
  const { updater } = start('1.0.0', { disabledReason: null });
  updater.noteReleaseTrackGateMayHaveChanged();
  expect(chosen.track).toBe('dogfood');
  policy.isLive = true;
  updater.noteReleaseTrackGateMayHaveChanged();
  expect(chosen.track).toBe('stable');
});

test('turning the service off drops its staged build, and is reported once', async () => {
  await offer({ version: '2.0.0' });
  const app = installed();
  const { updater, checks, quit } = app.start('1.0.0');
  await updater.checkForUpdates('startup');
  updater.applyDisabledReason('disabled-by-env');
  updater.applyDisabledReason('disabled-by-env');
  await updater.checkForUpdates('explicit');
  expect(updater.getStatus().state).toEqual({ type: 'disabled', reason: 'disabled-by-env' });
  expect(checks.filter(({ result }) => result === 'disabled')).toHaveLength(1);
  quit();
  expect(app.content()).toBe('old');
});

test('where packages bring the updates, the app only tells of them', async () => {
  await offer({ version: '3.0.0' });
  const { start, policy, files } = installed();
  const { updater } = start('1.0.0', {
    delivery: 'package-manager',
    createInstaller: null,
    manualUpdate: { kind: 'package', format: 'deb', repository: 'present' },
    readPackageManagerCandidate: async () => '2.0.0',
  });
  expect(await updater.checkForUpdates('explicit')).toMatchObject({
    state: { type: 'idle', lastCheck: { result: 'available-from-package-manager', version: '2.0.0' } },
    isBelowMinimumVersion: false,
    manualUpdate: { repository: 'present' },
  });
  policy.minimumVersion = '2.5.0';
  expect(updater.getStatus()).toMatchObject({
    isBelowMinimumVersion: true,
    manualUpdate: { isBehind: true },
  });
  expect(files()).toEqual(['Orvo.AppImage']);
});

test('a restart long after the last check asks the feed again, but goes on if it never answers', async () => {
  await offer({ version: '2.0.0' });
  let hours = 0;
  // The computer may have slept, which no monotonic clock counts.
  const clock = { ...hasty, now: () => realClock.now() + hours * HOUR_MS };
  const { updater, quitApp } = installed(2000).start('1.0.0', { clock });
  await updater.checkForUpdates('startup');
  hours = 1;
  expect(await updater.quitAndInstall('2.0.0', 'idle')).toEqual({ status: 'not-ready' });
  await cloud.control.setFault({ call: '/updates/latest', does: { kind: 'hold-reply' } });
  const asked = [updater.quitAndInstall('2.0.0'), updater.quitAndInstall('2.0.0')];
  expect(await Promise.all(asked)).toEqual([{ status: 'requested' }, { status: 'requested' }]);
  expect(quitApp).toHaveBeenCalledOnce();
});

test('on Windows a signed installer runs at any quit, and starts the app only after a restart', async () => {
  await offer({ version: '2.0.0' });
  let status = 'NotSigned';
  let isSessionEnding = true;
  const startDetached = vi.fn();
  const windows = createWindowsInstallerUpdater({
    perUserInstall: true,
    isSessionEnding: () => isSessionEnding,
    runPowerShell: async () => JSON.stringify({ status, signerCommonName: 'Mivren, Inc.' }),
    quitApp() {},
    log() {},
    startDetached,
  });
  const app = installed();
  const { updater, quit } = app.start('1.0.0', {
    createInstaller: (context) => createParkedBuilds(context, { windows }),
  });
  const check = async () => (await updater.checkForUpdates('explicit')).state;
  const failure = { kind: 'installer_signature_invalid' };
  expect(await check()).toMatchObject({ type: 'idle', lastCheck: { failure } });
  status = 'Valid';
  expect(await check()).toMatchObject({ type: 'ready' });
  expect(updater.noteQuitBegan()).toEqual({ installsUpdate: false, isRestart: false });
  isSessionEnding = false;
  expect(quit()).toEqual({ installsUpdate: true, isRestart: false });
  const [[installer, args]] = startDetached.mock.calls as [[string, string[]]];
  expect(existsSync(installer)).toBe(true);
  expect(args).toEqual(['--updated', '/S']);
  expect(app.start('2.0.0').applies).toMatchObject([
    { outcome: 'spawned' },
    { outcome: 'confirmed', mechanism: 'nsis', trigger: 'quit' },
  ]);
});
