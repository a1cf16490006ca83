import {
  UPDATE_TRACKS,
  type UpdateRestart,
  type UpdateStatus,
  type UpdateTrack,
} from '../../../contracts/host/updateStatus.ts';
import { errorMessage } from '../../../foundation/errors/errorText.ts';
import {
  type UpdateDisabledReason,
  updateDisabledError,
} from '../../../foundation/errors/updateDisabledError.ts';
import { withoutAbsent } from '../../../foundation/withoutAbsent.ts';
import type { ApplyTrigger } from './records/applyMarker.ts';
import type { UpdateCheckTrigger } from './records/updateReports.ts';
import { createApplyRecords } from './records/applyRecords.ts';
import { createCheckSchedule } from './checkSchedule.ts';
import { isLeftAlone } from './restart/idleRelaunch.ts';
import type { ShipItFacts } from './installers/mac/macApplyDiagnostics.ts';
import { createStagingFolder } from './download/stagingFolderPerRun.ts';
import { createUpdateApply } from './restart/updateApply.ts';
import { createUpdateChecks } from './updateChecks.ts';
import type { UpdateContext, UpdateOptions } from './updateContext.ts';
import { isPackageManagerBehind, requirementOf } from './updatePolicy.ts';
import { type HostUpdateState, nextUpdateState, shownUpdateState, stagedBuildOf } from './updateState.ts';
import { effectiveTrackOf, selectableTracks } from './updateTracks.ts';

/** Keeps the app current: looks for a newer build, makes it ready, and restarts into it when that suits the user. */
export interface TambUpdater {
  start(): void;
  getStatus(): UpdateStatus;
  checkForUpdates(trigger: UpdateCheckTrigger): Promise<UpdateStatus>;
  /** Answers once the check for the new track has begun. */
  setTrackOverride(track: UpdateTrack | null): UpdateStatus;
  setAutoUpdateWhenIdle(isOn: boolean): UpdateStatus;
  quitAndInstall(version: string, trigger?: ApplyTrigger): Promise<UpdateRestart>;
  /** What the maker decides from outside may have changed. */
  noteReleaseTrackGateMayHaveChanged(): void;
  noteBackendUpdateRequirement(isRequired: boolean): void;
  /** Null turns updates on. */
  applyDisabledReason(reason: UpdateDisabledReason | null): void;
  isPackageManagerBehind(candidate: string): boolean;
  /** Answers whether an installer follows the quit that has begun, and whether the app quits for an update. */
  noteQuitBegan(): { installsUpdate: boolean; isRestart: boolean };
  /** Ends everything but the install of a staged build at the end of the quit. */
  dispose(): void;
  applyStagedOnQuit(): void;
}

export function createUpdateService(
  options: UpdateOptions & {
    reportShipItDiagnostics?: ((facts: ShipItFacts) => void) | undefined;
    getFlagsAgeMs?(): number | undefined;
  },
): TambUpdater {
  const { clock, settings, readPolicy, log, currentVersion, buildDefaultTrack, manualUpdate } = options;
  const { currentBuiltAt, readPackageManagerCandidate } = options;
  const lifetime = new AbortController();
  const folder = createStagingFolder(options.stagingPrefix);
  let state: HostUpdateState = options.disabledReason
    ? { type: 'disabled', reason: options.disabledReason }
    : { type: 'idle' };
  let lastTrack: UpdateTrack | null = null;
  let packageCandidate: string | null = null;
  let isRefusedByBackend = false;

  const effectiveTrack = () =>
    effectiveTrackOf(readPolicy(), settings.getUpdateTrackOverride(), buildDefaultTrack);
  const requirementFacts = () => ({
    policy: readPolicy(),
    currentVersion,
    currentBuiltAt,
    isRefusedByBackend,
    offeredVersion: checks.latestAnswer?.kind === 'answered' ? checks.latestAnswer.offeredVersion : null,
    nowMs: clock.now(),
  });
  const isUpdateRequired = () => requirementOf(requirementFacts()) !== null;

  const getStatus = (): UpdateStatus => {
    const policy = readPolicy();
    const currentTrack = effectiveTrack();
    const selectable = selectableTracks(policy);
    const isBehind =
      manualUpdate?.kind === 'package' &&
      packageCandidate !== null &&
      isPackageManagerBehind(requirementFacts(), packageCandidate);
    return {
      state: shownUpdateState(state),
      delivery: options.delivery,
      currentVersion,
      ...withoutAbsent({ currentBuiltAt }),
      currentTrack,
      trackOverride: settings.getUpdateTrackOverride(),
      buildDefaultTrack,
      availableTracks: UPDATE_TRACKS.filter((track) => track === currentTrack || selectable.includes(track)),
      isTrackManagedByPolicy: policy.managedTrack !== null,
      isBelowMinimumVersion: isUpdateRequired(),
      autoUpdateWhenIdle: settings.getAutoUpdateWhenIdle() ?? true,
      ...(manualUpdate && { manualUpdate: isBehind ? { ...manualUpdate, isBehind } : manualUpdate }),
    };
  };
  const publish = () => {
    const status = getStatus();
    if (!context.isDisposed) options.onStatus(status);
    return status;
  };

  const records = createApplyRecords(
    options,
    () => installer?.mechanism ?? 'appimage',
    options.reportShipItDiagnostics,
  );
  const context: UpdateContext = {
    options,
    get isDisposed() {
      return lifetime.signal.aborted;
    },
    state: () => state,
    get staged() {
      return stagedBuildOf(state);
    },
    note(event) {
      const next = nextUpdateState(state, event);
      if (next === state) return;
      if (event.type === 'withdrawn' || event.type === 'disabled') {
        // Before the state changes, since it still names the build's file.
        installer?.discard();
        records.forget();
      }
      state = next;
      publish();
      apply.noteState(next);
    },
    effectiveTrack,
    records,
    checks: {
      get count() {
        return checks.count;
      },
      start: (trigger) => checks.check(trigger),
      abort: () => checks.abort(),
      runDeferred: () => schedule.runDeferred(),
    },
  };
  const installer = options.createInstaller?.(context) ?? null;

  const refreshPackageManagerCandidate = async (signal: AbortSignal) => {
    const candidate = (await readPackageManagerCandidate?.(signal)) ?? null;
    if (!signal.aborted && candidate !== packageCandidate) {
      packageCandidate = candidate;
      publish();
    }
    return candidate;
  };
  const checks = createUpdateChecks(context, {
    installer,
    folder,
    getFlagsAgeMs: options.getFlagsAgeMs,
    refreshPackageManagerCandidate:
      options.delivery === 'package-manager' ? refreshPackageManagerCandidate : null,
  });
  const apply = createUpdateApply(context, { installer, checks, isUpdateRequired });

  const relaunchWhenIdle = async () => {
    const wanted = state.type === 'ready' ? state.staged.version : null;
    if (wanted === null || !(settings.getAutoUpdateWhenIdle() ?? true)) return false;
    if (!(await isLeftAlone(options.idleRelaunchSignals))) return false;
    return (await apply.quitAndInstall(wanted, 'idle')).status === 'requested';
  };
  const schedule = createCheckSchedule({
    clock,
    log,
    isStaging: () => state.type === 'staging',
    check: checks.check,
    relaunchWhenIdle,
  });

  const checkForUpdates = async (trigger: UpdateCheckTrigger) => {
    await checks.check(trigger);
    return getStatus();
  };
  /**
   * What is still being fetched is for the track that was left. A staged build stays. The new check may lead to a long
   * download, during which the user can choose again.
   */
  const retargetForTrackChange = () => {
    lastTrack = effectiveTrack();
    if (['checking', 'available', 'downloading'].includes(state.type)) {
      checks.abort();
      context.note({ type: 'check-ended' });
    } else if (state.type === 'ready') {
      checks.abort();
      publish();
    }
    if (state.type === 'idle' || state.type === 'ready') void checks.check('track_change');
    return publish();
  };
  const followTrack = (): UpdateStatus => {
    const hasChanged = lastTrack !== null && lastTrack !== effectiveTrack();
    lastTrack = effectiveTrack();
    return hasChanged ? retargetForTrackChange() : publish();
  };

  const start = () => {
    if (context.isDisposed) return;
    records.settle();
    lastTrack = effectiveTrack();
    if (state.type === 'disabled') {
      void installer?.kept?.discard();
      checks.report({ trigger: 'startup', result: 'disabled', error: updateDisabledError(state.reason) });
      return;
    }
    void folder.sweep(clock.now());
    void installer?.kept?.hold();
    void refreshPackageManagerCandidate(lifetime.signal);
    schedule.start();
  };

  return {
    start,
    getStatus,
    checkForUpdates,
    setTrackOverride(track) {
      settings.setUpdateTrackOverride(track);
      return state.type === 'disabled' ? publish() : followTrack();
    },
    setAutoUpdateWhenIdle(isOn) {
      settings.setAutoUpdateWhenIdle(isOn);
      return publish();
    },
    quitAndInstall: apply.quitAndInstall,
    noteReleaseTrackGateMayHaveChanged() {
      if (context.isDisposed || state.type === 'disabled') return;
      const policy = readPolicy();
      const chosen = settings.getUpdateTrackOverride();
      const isLocked = chosen !== null && !selectableTracks(policy).includes(chosen);
      try {
        if (isLocked && policy.managedTrack === null && policy.isLive)
          settings.setUpdateTrackOverride('stable');
      } catch (error) {
        log(`Release-track drain failed: ${errorMessage(error)}`);
        return;
      }
      try {
        followTrack();
      } catch (error) {
        log(`Release-track re-target failed: ${errorMessage(error)}`);
      }
    },
    noteBackendUpdateRequirement(isRequired) {
      if (isRequired === isRefusedByBackend) return;
      isRefusedByBackend = isRequired;
      publish();
      // The user can do nothing else until the update is there.
      if (isRequired && state.type === 'idle') void checks.check('periodic');
    },
    applyDisabledReason(reason) {
      if (context.isDisposed) return;
      if (reason === null) {
        if (state.type !== 'disabled') return;
        context.note({ type: 'enabled' });
        return start();
      }
      if (state.type === 'disabled' && state.reason === reason) return;
      schedule.stop();
      checks.abort();
      void installer?.kept?.discard();
      context.note({ type: 'disabled', reason });
      checks.report({ trigger: 'gate_change', result: 'disabled', error: updateDisabledError(reason) });
    },
    isPackageManagerBehind: (candidate) => isPackageManagerBehind(requirementFacts(), candidate),
    noteQuitBegan() {
      const isRestart = installer?.isRestarting() === true;
      if (isRestart) {
        options.marker.recordQuitForUpdate();
        options.keepLocalExecWork();
      }
      // An AppImage is swapped in an instant, so whoever starts the app meanwhile needn't wait for it.
      const runsInstaller = installer?.installsOnQuit() === true && installer.mechanism !== 'appimage';
      return { installsUpdate: isRestart || runsInstaller, isRestart };
    },
    dispose() {
      if (context.isDisposed) return;
      lifetime.abort();
      apply.dispose();
      schedule.stop();
      checks.abort();
      installer?.dispose();
      if (!installer?.installsOnQuit() && !installer?.usesStagingFolder()) folder.remove();
    },
    applyStagedOnQuit() {
      installer?.installOnQuit();
      if (!installer?.usesStagingFolder()) folder.remove();
    },
  };
}
