import type { HostCore } from '../../../main-core/hostCore.ts';
import type {
  UpdateRestart,
  UpdateState,
  UpdateStatus,
  UpdateTrack,
} from '../../../contracts/host/updateStatus.ts';

export interface AppUpdates {
  getStatus(): UpdateStatus;
  checkForUpdates(): Promise<UpdateStatus>;
  setTrackOverride(track: UpdateTrack | null): Promise<UpdateStatus>;
  setAutoUpdateWhenIdle(enabled: boolean): UpdateStatus;
  quitAndInstall(version: string): Promise<UpdateRestart>;
  /** The backend has said whether it still answers this version. */
  noteBackendUpdateRequirement(isRequired: boolean): void;
}

type DisabledReason = Extract<UpdateState, { type: 'disabled' }>['reason'];

/** The update status of an app that doesn't update itself: its version, and why it keeps that. */
export function createAppUpdates({ environment, runtime, settings, emitToPages }: HostCore): AppUpdates {
  const { appVersion: currentVersion, isPackaged } = runtime.facts;
  let isBelowMinimumVersion = false;

  const reasonOf = (): DisabledReason => {
    if (environment.updatesDisabled) return 'disabled-by-env';
    if (environment.labBuild) return 'lab-build';
    return isPackaged || environment.updateFeedBaseUrl ? 'unsupported-platform' : 'not-packaged';
  };
  const getStatus = (): UpdateStatus => {
    const trackOverride = settings.getUpdateTrackOverride();
    const currentTrack = trackOverride ?? 'stable';
    return {
      state: { type: 'disabled', reason: reasonOf() },
      delivery: 'manual',
      currentVersion,
      currentTrack,
      trackOverride,
      buildDefaultTrack: null,
      availableTracks: [currentTrack],
      isTrackManagedByPolicy: false,
      isBelowMinimumVersion,
      autoUpdateWhenIdle: settings.getAutoUpdateWhenIdle() ?? true,
    };
  };
  const publish = () => {
    const status = getStatus();
    emitToPages('update-status-changed', status);
    return status;
  };
  return {
    getStatus,
    checkForUpdates: async () => getStatus(),
    async setTrackOverride(track) {
      settings.setUpdateTrackOverride(track);
      return publish();
    },
    setAutoUpdateWhenIdle(enabled) {
      settings.setAutoUpdateWhenIdle(enabled);
      return publish();
    },
    quitAndInstall: async () => ({ status: 'not-ready' }),
    noteBackendUpdateRequirement(isRequired) {
      if (isRequired === isBelowMinimumVersion) return;
      isBelowMinimumVersion = isRequired;
      publish();
    },
  };
}
