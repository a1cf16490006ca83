import type { UpdateCheckResult } from '../../../../../contracts/host/updateStatus.ts';
import { APP_NAME } from '../../../../../contracts/boot/app.ts';
import type { Life } from '../../../../../desktop-runtime/contract/life.ts';
import type { Handle } from '../../../../../foundation/clock.ts';
import { errorClassText, errorMessage } from '../../../../../foundation/errors/errorText.ts';
import { reportDesktopEdgeFailure } from '../../../../../foundation/errors/edgeFailures.ts';
import { createDelayPolicy } from '../../../../../foundation/timing/delay.ts';
import { MINUTE_MS } from '../../../../../foundation/timing/durations.ts';
import type { ApplyTrigger } from '../../records/applyMarker.ts';
import type { KeptZip, KeptZipStore } from './keptZips.ts';
import type { SquirrelFeedServer } from './squirrelFeedServer.ts';
import { isNewerVersion } from '../../versions.ts';
import type { ShipIt } from './shipIt.ts';
import { removeUpdateFile } from '../../download/stagingFolderPerRun.ts';
import type { BuildInstaller, DownloadedBuild, UpdateContext } from '../../updateContext.ts';
import type { HostUpdateState } from '../../updateState.ts';

/** The Mac's own updater unpacks the build and checks who has signed it. */
const STAGING_TIMEOUT_MS = 10 * MINUTE_MS;

type StagedZip = Omit<DownloadedBuild, 'track'> & { isKept: boolean };

/** After a refused restart the same build is staged once more. Null: it then waits for the user. */
interface Retry {
  trigger: ApplyTrigger | null;
}

/**
 * A Mac replaces the app by an updater of its own. That reads builds from a feed only, so it is given one on this
 * computer, and it tells by events what it does.
 */
export function createMacBuilds(
  context: UpdateContext,
  deps: {
    framework: NonNullable<Life['macUpdater']>;
    feedServer: SquirrelFeedServer;
    keptZips: KeptZipStore;
    shipIt: ShipIt;
    /** The updater has refused the restart, which leaves no other trace. */
    onApplyRejected(): void;
  },
): BuildInstaller {
  const { framework, feedServer, keptZips, shipIt } = deps;
  const { clock, reports, log, readUserWork, currentVersion } = context.options;
  let beingStaged: StagedZip | null = null;
  /** What an earlier run has left. The feed's next answer decides whether it is of use. */
  let launchZip: KeptZip | null = null;
  let holding = Promise.resolve();
  let stagingTimer: Handle | null = null;
  let requestedRestart: { version: string; trigger: ApplyTrigger } | null = null;
  /** The restart to make as soon as that check, or a repeated staging, has a build ready. */
  let pendingRetry: { checkCount: number; trigger: ApplyTrigger } | null = null;
  let restaging: Retry | null = null;
  let copiesInFlight = 0;
  const refusedVersions = new Set<string>();

  const stopStaging = () => {
    const zip = beingStaged;
    beingStaged = null;
    feedServer.stop();
    stagingTimer?.dispose();
    stagingTimer = null;
    return zip;
  };
  const forgetWork = () => {
    requestedRestart = null;
    pendingRetry = null;
    restaging = null;
    stopStaging();
  };
  const keptZipOf = async (version: string) => {
    const zip = await keptZips.peek();
    return zip?.targetVersion === version ? zip : null;
  };
  const discardKept = (zip: KeptZip | null) =>
    zip &&
    keptZips.discard(zip).catch((error: unknown) => reportDesktopEdgeFailure('update', 'kept-zip', error));

  const startStagingTimeout = (version: string) => {
    stagingTimer?.dispose();
    if (context.isDisposed) return;
    const timeout = { name: 'tamb-update-staging', delayMs: STAGING_TIMEOUT_MS, clock };
    stagingTimer = createDelayPolicy(timeout).arm(() => {
      if (context.state().type !== 'staging') return;
      const message = `Squirrel did not finish staging ${APP_NAME} ${version} in time; will retry on the next check.`;
      log(message);
      endStaging('timeout', { result: 'error', failure: { kind: 'staging_timeout', version }, message });
    });
  };

  const endStaging = (outcome: 'timeout' | 'failed' | 'declined', lastCheck: UpdateCheckResult) => {
    const state = context.state();
    const zip = stopStaging();
    const retry = restaging;
    restaging = null;
    pendingRetry = null;
    if (state.type === 'staging')
      reports.reportOutcome({ outcome, phase: 'staging', targetVersion: state.version });
    context.note({ type: 'lost', lastCheck });
    if (zip && !zip.isKept) void removeUpdateFile(zip.path, 'staged-cleanup');
    if (retry) void refetchStagedBuild(retry.trigger, lastCheck);
    else context.checks.runDeferred();
  };

  const stageSquirrelZip = async (zip: StagedZip) => {
    const { version, path, releaseName, pubDate } = zip;
    if (!zip.isKept) restaging = null;
    requestedRestart = null;
    context.note({ type: 'staging', version });
    beingStaged = zip;
    const address = await feedServer.start({ version, zipPath: path, releaseName, pubDate });
    if (context.isDisposed || beingStaged !== zip) {
      if (context.isDisposed) feedServer.stop();
      return;
    }
    framework.setFeed(address);
    context.note({ type: 'taken-over' });
    startStagingTimeout(version);
    framework.check();
  };

  const keepStagedZip = async (zip: StagedZip) => {
    const { path, version, sha256, releaseName, pubDate } = zip;
    copiesInFlight += 1;
    try {
      const kept = await keptZips.keep(path, { targetVersion: version, sha256, releaseName, pubDate });
      if (context.state().type === 'disabled') await keptZips.discard(kept);
    } catch (error) {
      reportDesktopEdgeFailure('update', 'kept-zip', error);
    }
    await removeUpdateFile(path, 'staged-cleanup');
    copiesInFlight -= 1;
  };

  const refetchStagedBuild = async (trigger: ApplyTrigger | null, lastCheck?: UpdateCheckResult) => {
    if (context.isDisposed) return;
    context.checks.abort();
    context.note({ type: 'lost', lastCheck });
    const before = context.checks.count;
    const checked = context.checks.start('apply_retry');
    if (trigger && context.checks.count !== before)
      pendingRetry = { checkCount: context.checks.count, trigger };
    await checked;
  };

  /** Gives the framework once more the build that it has lost or refused. */
  const restageSquirrel = async (kept: KeptZip, retry: Retry) => {
    const { targetVersion: version, zipPath: path, sha256, releaseName, pubDate } = kept;
    restaging = retry;
    context.checks.abort();
    context.note({ type: 'staging', version });
    startStagingTimeout(version);
    const isCurrent = () => {
      const state = context.state();
      return !context.isDisposed && state.type === 'staging' && state.version === version;
    };
    try {
      const isSound = await keptZips.verify(kept);
      if (!isCurrent()) return;
      if (!isSound) {
        await discardKept(kept);
        throw new Error(`The kept ${version} update zip failed verification`);
      }
      const { trigger } = retry;
      pendingRetry = trigger && { checkCount: context.checks.count, trigger };
      await stageSquirrelZip({ path, version, sha256, releaseName, pubDate, isKept: true });
    } catch (error) {
      if (isCurrent()) onSquirrelError(errorMessage(error), 'failed');
    }
  };

  const restartSquirrel = async (version: string, trigger: ApplyTrigger) => {
    const request = { version, trigger };
    requestedRestart = request;
    context.checks.abort();
    const [jobPresent, logStartOffset] = await Promise.all([shipIt.hasStagedRequest(), shipIt.readLogSize()]);
    context.records.noteRequested(version, trigger, { jobPresent, logStartOffset });
    await shipIt.clearAttempts();
    if (!context.isDisposed && requestedRestart === request) framework.quitAndInstall();
  };

  const onSquirrelStaged = () => {
    const state = context.state();
    if (context.isDisposed || state.type !== 'staging') return;
    const { version } = state;
    const retry = pendingRetry;
    pendingRetry = null;
    restaging = null;
    const zip = stopStaging();
    if (zip && !zip.isKept) void keepStagedZip(zip);
    void shipIt.clearAttempts();
    context.records.noteStaged(version);
    context.note({ type: 'staged', build: { version, path: null, stagedAtMs: clock.now() } });
    // A call may have begun since the user asked.
    if (retry?.checkCount === context.checks.count && readUserWork() === 'none')
      void restartSquirrel(version, retry.trigger);
    else context.checks.runDeferred();
  };

  const recoverRejectedApply = async (version: string, trigger: ApplyTrigger, message: string) => {
    const retry: Retry = {
      trigger: trigger === 'explicit' && !refusedVersions.has(version) ? trigger : null,
    };
    refusedVersions.add(version);
    context.records.noteRejected(version, trigger);
    forgetWork();
    log(
      `Squirrel rejected the restart into ${APP_NAME} ${version}: ${message}. Discarding the staged build and re-staging.`,
    );
    deps.onApplyRejected();
    const kept = await keptZipOf(version);
    if (context.isDisposed) return;
    if (kept) return restageSquirrel(kept, retry);
    return refetchStagedBuild(retry.trigger, {
      result: 'error',
      failure: { kind: 'update_failed' },
      message,
    });
  };

  const onSquirrelError = (message: string, kind: 'failed' | 'declined') => {
    if (context.isDisposed) return;
    const state = context.state();
    if (state.type === 'ready' && requestedRestart?.version === state.staged.version) {
      const { version, trigger } = requestedRestart;
      requestedRestart = null;
      return void recoverRejectedApply(version, trigger, message);
    }
    if (state.type !== 'staging') return log(`Squirrel error outside staging: ${message}`);
    log(`Squirrel failed to stage the update: ${message}`);
    const failure = { kind: kind === 'declined' ? 'staging_declined' : 'staging_failed' } as const;
    endStaging(kind, { result: 'error', failure, message });
  };
  const subscriptions = [
    framework.on('staged', onSquirrelStaged),
    framework.on('error', (message = '') => onSquirrelError(message, 'failed')),
    framework.on('none', () =>
      onSquirrelError('Squirrel declined the staged update (update-not-available)', 'declined'),
    ),
  ];

  const withdraw = async (targetVersion: string, phase: HostUpdateState['type']) => {
    try {
      await shipIt.withdrawStagedBuild();
    } catch (error) {
      log(`Withdrawing ShipIt's staged build failed: ${errorMessage(error)}`);
      const errorClass = errorClassText(error);
      return reports.reportOutcome({
        outcome: 'held_by_feed_revoke_failed',
        phase,
        targetVersion,
        errorClass,
      });
    }
    const isPrivileged = (await shipIt.jobDomain().catch(() => 'user')) === 'system';
    reports.reportOutcome({
      outcome: isPrivileged ? 'held_by_feed_privileged' : 'held_by_feed',
      phase,
      targetVersion,
    });
    await shipIt.sweepWithdrawnBuilds();
  };

  return {
    mechanism: 'squirrel',
    fileType: 'zip',
    needsDigest: false,
    stage: (build) => stageSquirrelZip({ ...build, isKept: false }),
    refusalOf: () => (requestedRestart ? { status: 'not-ready' } : null),
    async restart(version, trigger) {
      if (await shipIt.hasStagedRequest()) {
        await restartSquirrel(version, trigger);
        return { status: 'requested' };
      }
      const kept = await keptZipOf(version);
      if (!kept) {
        void refetchStagedBuild(null);
        return { status: 'not-ready' };
      }
      const isAsked = trigger === 'explicit';
      void restageSquirrel(kept, { trigger: isAsked ? trigger : null });
      return { status: isAsked ? 'requested' : 'not-ready' };
    },
    isRestarting: () => requestedRestart !== null,
    discard: forgetWork,
    async withdraw(version) {
      await withdraw(version, 'ready');
      await discardKept(await keptZipOf(version));
    },
    installsOnQuit: () => false,
    installOnQuit() {},
    usesStagingFolder: () => beingStaged !== null || copiesInFlight > 0,
    dispose() {
      for (const stop of subscriptions) stop();
      stagingTimer?.dispose();
      feedServer.stop();
    },
    kept: {
      hold() {
        holding = shipIt.sweepWithdrawnBuilds().then(async () => {
          const zip = await keptZips.peek();
          if (zip && isNewerVersion(zip.targetVersion, currentVersion)) launchZip = zip;
          // Its build runs by now.
          else await discardKept(zip);
        });
        return holding;
      },
      async stage(version, signal) {
        await holding;
        const zip = launchZip;
        if (zip?.targetVersion !== version) {
          launchZip = null;
          return false;
        }
        launchZip = null;
        const isSound = await keptZips.verify(zip);
        if (!isSound) {
          await discardKept(zip);
          return false;
        }
        if (signal.aborted) {
          launchZip = zip;
          return false;
        }
        const { zipPath: path, sha256, releaseName, pubDate } = zip;
        await stageSquirrelZip({ path, version, sha256, releaseName, pubDate, isKept: true });
        return true;
      },
      async holdBack(offered) {
        await holding;
        const zip = launchZip;
        if (!zip || zip.targetVersion === offered) return;
        launchZip = null;
        if (offered !== null && !isNewerVersion(zip.targetVersion, offered)) return;
        await withdraw(zip.targetVersion, context.state().type);
        await discardKept(zip);
      },
      async discard() {
        launchZip = null;
        await discardKept(await keptZips.peek());
      },
    },
  };
}
