import type {
  ManualUpdate,
  UpdateState,
  UpdateStatus,
  UpdateTrack,
} from '../../../contracts/host/updateStatus.ts';
import type { Life } from '../../../desktop-runtime/contract/life.ts';
import type { Clock, Handle } from '../../../foundation/clock.ts';
import type { UpdateDisabledReason } from '../../../foundation/errors/updateDisabledError.ts';
import type { ApplyTrigger, UpdateApplyMarker } from '../../../main-core/updates/applyMarker.ts';
import type { KeptZip, KeptZipStore } from '../../../main-core/updates/keptZips.ts';
import type { UpdateFeed } from '../../../main-core/updates/updateFeed.ts';
import type { UpdateCheckTrigger, UpdateReportBuffer } from '../../../main-core/updates/updateReports.ts';
import type { AppImageUpdater } from './installers/appImageUpdater.ts';
import type { ShipItFacts } from './installers/macApplyDiagnostics.ts';
import type { WindowsInstallerUpdater } from './installers/windowsInstaller.ts';

/** What the service is given. Each platform brings the installer of its own, or none. */
export interface UpdateOptions {
  clock: Clock;
  feed: UpdateFeed;
  fetch: typeof globalThis.fetch;
  disabledReason: UpdateDisabledReason | null;
  currentVersion: string;
  currentBuiltAt?: string;
  buildDefaultTrack: UpdateTrack | null;
  delivery: UpdateStatus['delivery'];
  manualUpdate?: ManualUpdate;
  readPackageManagerCandidate?(signal: AbortSignal): Promise<string | null>;

  squirrel?: NonNullable<Life['macUpdater']>;
  windows?: WindowsInstallerUpdater;
  appImage?: AppImageUpdater;
  applyMarker?: UpdateApplyMarker;
  keptZips?: KeptZipStore;
  reports: UpdateReportBuffer;
  log(line: string): void;

  bundleLocation?: { moveToApplications(): void };
  shipItRequestPresent?(): Promise<boolean>;
  withdrawShipItStagedBuild?(): Promise<void>;
  shipItJobDomain?(): 'system' | 'user' | null;
  getShipItLogOffset?(): Promise<number | undefined>;
  reportShipItDiagnostics?(facts: ShipItFacts): void;
}

/** The build that a restart would bring. */
export interface StagedBuild {
  version: string;
  track: UpdateTrack;
  stagedAtMs: number;
  /** On Windows and of an AppImage: the file that waits. */
  path?: string;
}

export interface StagedZip extends KeptZip {
  isFromKeptStore: boolean;
}

/** What is under way between the wish to restart into an update and the end of the app. */
export interface ApplyBookkeeping {
  pendingRelaunch: { version: string; drain: Handle; answer: Promise<unknown> } | null;
  frameworkRestart: { version: string; trigger: ApplyTrigger } | null;
  pendingRetry: { checkSeq: number; trigger: ApplyTrigger } | null;
  restagingFallback: { trigger: ApplyTrigger | null } | null;
  isQuittingToInstall: boolean;
  hasLaunchedInstaller: boolean;
  nextAttempts: Map<string, number>;
  refusedVersions: Set<string>;
}

/** One service in several files: what they share. */
export interface UpdateContext {
  readonly options: UpdateOptions;
  state(): UpdateState;
  setState(next: UpdateState): void;
  staged: StagedBuild | null;
  zipBeingStaged: StagedZip | null;
  readonly apply: ApplyBookkeeping;
  effectiveTrack(): UpdateTrack;
  /** `ready` for a build that is still staged, else `idle`. */
  restingState(): UpdateState;
  readonly isDisposed: boolean;
  check(trigger: UpdateCheckTrigger): Promise<UpdateStatus>;
  abortCheck(): void;
  readonly checkSeq: number;
}
