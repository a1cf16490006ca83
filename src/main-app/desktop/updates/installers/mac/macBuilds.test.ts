import { createHash } from 'node:crypto';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import type { Life } from '../../../../../desktop-runtime/contract/life.ts';
import { realClock } from '../../../../../foundation/clock.ts';
import { createEvents } from '../../../../../foundation/ports/listeners.ts';
import { createUpdateApplyMarker } from '../../records/applyMarker.ts';
import { createKeptZipStore } from './keptZips.ts';
import { createSquirrelFeedServer } from './squirrelFeedServer.ts';
import type { OfferedUpdate } from '../../download/updateFeed.ts';
import type { UpdateApplyReport, UpdateOutcomeReport } from '../../records/updateReports.ts';
import { createMacBuilds } from './macBuilds.ts';
import { createUpdateService } from '../../updateService.ts';

const zip = Buffer.from('a zip');

/** A Mac, whose own updater reads the feed it is given and says what the test wants. */
function mac() {
  const folder = mkdtempSync(join(tmpdir(), 'mac-updates-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const feed: { offer: OfferedUpdate | null } = { offer: null };
  const kept = createKeptZipStore(join(folder, 'kept'));

  const start = (currentVersion = '1.0.0') => {
    const events = createEvents<'staged' | 'error' | 'none', [string | undefined]>();
    let feedAddress = '';
    let reads = 0;
    const framework = {
      setFeed: (address) => void (feedAddress = address),
      check: () =>
        void fetch(feedAddress).then(
          () => (reads += 1),
          () => {},
        ),
      quitAndInstall: vi.fn(),
      on: events.on,
    } satisfies NonNullable<Life['macUpdater']>;
    const shipIt = {
      hasStagedRequest: async () => true,
      withdrawStagedBuild: vi.fn(async () => {}),
      sweepWithdrawnBuilds: async () => {},
      clearAttempts: async () => {},
      jobDomain: async () => 'user' as const,
      readLogSize: async () => 7,
    };
    const applies: UpdateApplyReport[] = [];
    const outcomes: UpdateOutcomeReport['outcome'][] = [];
    const download = vi.fn(async () => new Response(zip));
    const updater = createUpdateService({
      clock: realClock,
      feed: { answerKind: 'squirrel', fetchUpdate: async () => feed.offer },
      fetch: download,
      isOnline: () => true,
      disabledReason: null,
      currentVersion,
      buildDefaultTrack: null,
      delivery: 'feed',
      createInstaller: (context) =>
        createMacBuilds(context, {
          framework,
          feedServer: createSquirrelFeedServer(),
          keptZips: kept,
          shipIt,
          onApplyRejected() {},
        }),
      stagingPrefix: join(folder, 'staging-'),
      marker: createUpdateApplyMarker(join(folder, 'mark.json')),
      settings: {
        getUpdateTrackOverride: () => null,
        setUpdateTrackOverride() {},
        getAutoUpdateWhenIdle: () => false,
        setAutoUpdateWhenIdle() {},
      },
      readPolicy: () => ({
        managedTrack: null,
        unlocksInternalTracks: false,
        minimumVersion: null,
        longestBuildAgeDays: null,
        isLive: true,
      }),
      idleRelaunchSignals: {
        probeHostIdle: async () => true,
        getScreensaverActive: async () => false,
        getScreenLocked: () => false,
        getSystemIdleSeconds: () => 0,
      },
      readUserWork: () => 'none',
      readLocalExecInflightCount: async () => 0,
      keepLocalExecWork() {},
      reports: {
        reportCheck() {},
        reportApply: (report) => void applies.push(report),
        reportOutcome: ({ outcome }) => void outcomes.push(outcome),
      },
      onStatus() {},
      log() {},
    });
    updater.start();
    onTestFinished(updater.dispose);
    const state = () => updater.getStatus().state;
    const staged = async () => {
      await vi.waitFor(() => expect(reads).toBe(1));
      reads = 0;
      events.tell('staged', undefined);
    };
    return { updater, events, framework, shipIt, state, staged, applies, outcomes, download };
  };
  const offer = (version: string | null) => {
    feed.offer = version === null ? null : { version, url: 'https://feed.example/app.zip' };
  };
  return { start, offer, folder, kept };
}

test('a refused restart is tried once more by itself, and then waits for the user', async () => {
  const { start, offer, kept } = mac();
  offer('2.0.0');
  const { updater, events, framework, state, staged, applies, download } = start();
  await updater.checkForUpdates('startup');
  expect(state()).toMatchObject({ type: 'staging' });
  await staged();
  expect(state()).toEqual({ type: 'ready', version: '2.0.0' });
  // The copy for a second attempt is made in the background.
  await vi.waitFor(async () => expect(await kept.peek()).not.toBeNull());
  const restart = () => updater.quitAndInstall('2.0.0');
  expect(await restart()).toEqual({ status: 'requested' });
  expect(framework.quitAndInstall).toHaveBeenCalledTimes(1);

  events.tell('error', 'no');
  await staged();
  await vi.waitFor(() => expect(framework.quitAndInstall).toHaveBeenCalledTimes(2));
  events.tell('error', 'no');
  await staged();
  expect(state()).toEqual({ type: 'ready', version: '2.0.0' });
  expect(framework.quitAndInstall).toHaveBeenCalledTimes(2);
  expect(applies.map(({ outcome, attempt }) => [outcome, attempt])).toEqual([
    ['requested', 1],
    ['rejected', 1],
    ['requested', 2],
    ['rejected', 2],
  ]);
  expect(download).toHaveBeenCalledTimes(1);
});

test('a build that an earlier run has kept is used again, unless it was damaged or withdrawn', async () => {
  const { start, offer, folder, kept } = mac();
  const keep = (content: Buffer) =>
    kept.keep(source, {
      targetVersion: '2.0.0',
      sha256: createHash('sha256').update(content).digest('hex'),
    });
  const source = join(folder, 'source.zip');
  writeFileSync(source, zip);
  offer('2.0.0');

  await keep(zip);
  const first = start();
  await first.updater.checkForUpdates('startup');
  await first.staged();
  expect(first.state()).toMatchObject({ type: 'ready' });
  expect(first.download).not.toHaveBeenCalled();
  first.updater.dispose();

  await keep(Buffer.from('other'));
  const second = start();
  await second.updater.checkForUpdates('startup');
  await second.staged();
  expect(second.download).toHaveBeenCalledOnce();

  offer(null);
  await second.updater.checkForUpdates('periodic');
  expect(second.state()).toMatchObject({ type: 'idle' });
  expect(second.shipIt.withdrawStagedBuild).toHaveBeenCalledOnce();
  expect(second.outcomes).toContain('held_by_feed');
  second.updater.dispose();

  // A kept build that is running by now wasn't withdrawn.
  await keep(zip);
  const third = start('2.0.0');
  await third.updater.checkForUpdates('startup');
  expect(third.outcomes).toEqual([]);
  expect(await kept.peek()).toBeNull();
});

test('a staging that the Mac declines ends the check, and a late answer changes nothing', async () => {
  const { start, offer } = mac();
  offer('2.0.0');
  const { updater, events, state } = start();
  await updater.checkForUpdates('startup');
  events.tell('none', undefined);
  const declined = { type: 'idle', lastCheck: { result: 'error', failure: { kind: 'staging_declined' } } };
  expect(state()).toMatchObject(declined);
  events.tell('staged', undefined);
  events.tell('error', 'late');
  expect(state()).toMatchObject(declined);
});
