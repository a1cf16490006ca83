import type {
  ManualUpdate,
  UpdateRestart,
  UpdateStatus,
  UpdateTrack,
} from '../../../contracts/host/updateStatus.ts';
import type { Clock } from '../../../foundation/clock.ts';
import type { UpdateDisabledReason } from '../../../foundation/errors/updateDisabledError.ts';
import type { TrackedDesktopSettingsStore } from '../../../main-core/settings/trackedSettingsStore.ts';
import type { ApplyTrigger, UpdateApplyMarker, UpdateMechanism } from './records/applyMarker.ts';
import type { UpdateFeed } from './download/updateFeed.ts';
import type { UpdateReportBuffer } from './records/updateReports.ts';
import type { IdleSignals } from './restart/idleRelaunch.ts';
import type { UpdatePolicy } from './updatePolicy.ts';
import type { HostUpdateState, StagedBuild, UpdateEvent } from './updateState.ts';

/** What a restart would cut off. Talking may last; what is being sent is soon gone. */
export type UserWork = 'none' | 'talking' | 'sending';

export interface UpdateOptions {
  clock: Clock;
  feed: UpdateFeed;
  fetch: typeof globalThis.fetch;
  isOnline(): boolean;
  disabledReason: UpdateDisabledReason | null;
  currentVersion: string;
  currentBuiltAt?: string | undefined;
  buildDefaultTrack: UpdateTrack | null;
  delivery: UpdateStatus['delivery'];
  manualUpdate?: ManualUpdate | undefined;
  /** Given where the package manager brings the updates, and the app only tells of them. */
  readPackageManagerCandidate?: ((signal: AbortSignal) => Promise<string | null>) | undefined;
  /** Null where the app can't replace itself. */
  createInstaller: ((context: UpdateContext) => BuildInstaller) | null;
  /** Given on a Mac, which replaces an app in its Applications folder only. */
  applicationsFolder?: { isInside(): boolean; moveIn(): boolean } | undefined;
  /** What folders for downloads begin with. */
  stagingPrefix: string;
  marker: UpdateApplyMarker;
  settings: Pick<
    TrackedDesktopSettingsStore,
    'getUpdateTrackOverride' | 'setUpdateTrackOverride' | 'getAutoUpdateWhenIdle' | 'setAutoUpdateWhenIdle'
  >;
  readPolicy(): UpdatePolicy;
  idleRelaunchSignals: IdleSignals;
  readUserWork(): UserWork;
  /** How many requests of Bots this computer is serving. */
  readLocalExecInflightCount(): Promise<number>;
  /** Has the daemon finish the Bots' requests while it waits for the next version of the app. */
  keepLocalExecWork(): void;
  reports: Pick<UpdateReportBuffer, 'reportCheck' | 'reportApply' | 'reportOutcome'>;
  onStatus(status: UpdateStatus): void;
  log(line: string): void;
}

export interface DownloadedBuild {
  path: string;
  version: string;
  track: UpdateTrack;
  sha256: string;
  releaseName?: string | undefined;
  pubDate?: string | undefined;
}

/** How a downloaded build takes the place of the running one, in the way of each system. */
export interface BuildInstaller {
  readonly mechanism: UpdateMechanism;
  readonly fileType: 'zip' | 'exe' | 'AppImage';
  readonly needsDigest: boolean;
  /** Takes the file over. The build is `ready` in the end, or the state says why it isn't. */
  stage(build: DownloadedBuild, signal: AbortSignal): Promise<void>;
  /** Null when a restart into the staged build can go ahead. */
  refusalOf(trigger: ApplyTrigger): UpdateRestart | null;
  /** Has the app quit, and come back as the staged build. */
  restart(version: string, trigger: ApplyTrigger): Promise<UpdateRestart>;
  isRestarting(): boolean;
  /** Forgets what it has under way for the staged build, and removes its file. */
  discard(): void;
  /** The feed has taken the build back that was staged. */
  withdraw(version: string): Promise<void>;
  /** Whether this quit brings the staged build. */
  installsOnQuit(): boolean;
  /** The last thing that the app does. */
  installOnQuit(): void;
  /** Whether the folder of the downloads is still needed when the app has gone. */
  usesStagingFolder(): boolean;
  dispose(): void;
  /** What an earlier run has kept of its last build, so that it needn't be downloaded again. */
  kept?: {
    hold(): Promise<void>;
    /** Answers whether that build is the wanted one and is being staged. */
    stage(version: string, signal: AbortSignal): Promise<boolean>;
    /** The feed offers this version now, or none. */
    holdBack(offered: string | null): Promise<void>;
    discard(): Promise<void>;
  };
}

/** One service in several files: what they share. */
export interface UpdateContext {
  readonly options: UpdateOptions;
  readonly isDisposed: boolean;
  state(): HostUpdateState;
  /** The build that a restart would bring, also while a newer one is on its way. */
  readonly staged: StagedBuild | null;
  note(event: UpdateEvent): void;
  effectiveTrack(): UpdateTrack;
  readonly records: ApplyRecords;
  readonly checks: CheckControl;
}

/** What the next start will know of this run's update, and what is reported of it now. */
export interface ApplyRecords {
  noteStaged(version: string): void;
  noteRequested(
    version: string,
    trigger: ApplyTrigger,
    shipIt?: { jobPresent?: boolean | undefined; logStartOffset?: number | undefined },
  ): void;
  /** The system's own updater has refused, and has the build no longer. */
  noteRejected(version: string, trigger: ApplyTrigger): void;
}

export interface CheckControl {
  /** The number of the latest check. */
  readonly count: number;
  start(trigger: 'explicit' | 'apply_retry'): Promise<void>;
  abort(): void;
  /** The first check of the run may have waited for a staging to end. */
  runDeferred(): void;
}
