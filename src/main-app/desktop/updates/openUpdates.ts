import { join } from 'node:path';
import { localExecStatePaths } from '../../../contracts/daemon/stateFiles.ts';
import { writeFileAtomicSync } from '../../../foundation/durable/atomicWrite.ts';
import { reportDesktopEdgeFailure } from '../../../foundation/errors/edgeFailures.ts';
import { attemptSync } from '../../../foundation/attemptSync.ts';
import { createConsoleLogSink } from '../../../foundation/log/consoleLogSink.ts';
import { isProcessAlive } from '../../../foundation/system/processAlive.ts';
import { MINUTE_MS } from '../../../foundation/timing/durations.ts';
import type { HostCore } from '../../../main-core/hostCore.ts';
import { type LinuxInstallKind, runningInstallKind } from '../../../main-core/environment/installKind.ts';
import { linuxDownloadUrl, manualUpdateOf, probePackageManagerCandidate } from './manualUpdate.ts';
import { createUpdateApplyMarker, UPDATE_APPLY_MARKER_FILENAME } from './records/applyMarker.ts';
import { readAppReleaseMetadata } from '../../../main-core/environment/releaseMetadata.ts';
import { createSquirrelFeedServer } from './installers/mac/squirrelFeedServer.ts';
import { createUpdateFeed } from './download/updateFeed.ts';
import { computeUpdateGateLive } from './updateGate.ts';
import { createUpdateReportBuffer, UPDATE_REPORT_EVENTS } from './records/updateReports.ts';
import type { ExperimentsService } from '../../accounts/experiments/experimentsService.ts';
import { readDiscovery } from '../../box/daemon/daemonFiles.ts';
import type { Telemetry } from '../../telemetry/telemetry.ts';
import { type ApplicationMenu, installApplicationMenu } from '../applicationMenu.ts';
import { platformInstallerOf } from './installers/platformInstaller.ts';
import { createRestartObjections, type RestartObjections } from './restart/restartObjections.ts';
import type { UserWork } from './updateContext.ts';
import type { UpdatePolicy } from './updatePolicy.ts';
import { createUpdateService, type TambUpdater } from './updateService.ts';

/** The slowest installers take this long. */
const DAEMON_LEASE_MS = 15 * MINUTE_MS;

export interface UpdatesDeps {
  core: HostCore;
  telemetry: Pick<Telemetry, 'record'>;
  experiments: Pick<
    ExperimentsService,
    'checkFeatureGate' | 'getDynamicConfig' | 'isAuthenticatedBootstrapPending' | 'getValuesAgeMs'
  >;
  isLocked(): boolean;
  readUserWork(): UserWork;
  /** Covers only what the host itself holds; pages are asked. */
  holdsUnsaved(): boolean;
}

export interface OpenUpdates {
  updater: TambUpdater;
  /** Null where a desktop gives applications no menu. */
  menu: ApplicationMenu | null;
  objections: RestartObjections;
}

/** Puts the update service together for this computer. */
export function openUpdates(deps: UpdatesDeps): OpenUpdates {
  const { core, telemetry, experiments, readUserWork } = deps;
  const { runtime, environment, clock, settings, folders, texts } = core;
  const { facts, life, system } = runtime;
  const daemonFiles = localExecStatePaths(folders.dataRoot);
  const console = createConsoleLogSink({ useColors: process.stderr.isTTY });
  const log = (message: string) => {
    if (!facts.isPackaged) console.log(null, { timestamp: clock.now(), level: 'info', message });
  };
  const reports = createUpdateReportBuffer();
  reports.attach((kind, level, fields) => telemetry.record(UPDATE_REPORT_EVENTS[kind], level, fields));

  const release = readAppReleaseMetadata(facts);
  const install = runningInstallKind(facts);
  const { canReplaceApp, ...installer } = platformInstallerOf(core, install, {
    log,
    feedServer: createSquirrelFeedServer(),
  });
  const managedFormat = install?.kind === 'package-managed' ? install.packageFormat : null;
  const manualUpdate = manualUpdateOf(install, (format) => linuxDownloadUrl(format, facts.arch));

  const objections = createRestartObjections({
    askPages: () => core.emitToPages('restart-planned', {}),
    clock,
  });
  let menu: ApplicationMenu | null = null;
  const updater = createUpdateService({
    ...installer,
    clock,
    feed: createUpdateFeed({
      fetch: core.fetch,
      feedBaseUrl: environment.updateFeedBaseUrl,
      platform: facts.platform,
      arch: facts.arch,
      currentVersion: release.version,
      getMachineId: core.getMachineId,
      clock,
    }),
    fetch: core.fetch,
    isOnline: life.isOnline,
    disabledReason: computeUpdateGateLive({
      environment,
      facts,
      linuxInstallKind: install,
      canReplaceAppImage: canReplaceApp,
    }),
    currentVersion: release.version,
    currentBuiltAt: release.builtAt,
    buildDefaultTrack: release.buildDefaultTrack,
    delivery: managedFormat
      ? 'package-manager'
      : installer.createInstaller && canReplaceApp
        ? 'feed'
        : 'manual',
    manualUpdate: manualUpdate ?? undefined,
    readPackageManagerCandidate: candidateReader(install),
    applicationsFolder: life.applicationsFolder,
    marker: createUpdateApplyMarker(join(folders.userData, UPDATE_APPLY_MARKER_FILENAME), clock),
    settings,
    readPolicy: () => readPolicy(experiments),
    getFlagsAgeMs: experiments.getValuesAgeMs,
    idleRelaunchSignals: {
      probeHostIdle: async () =>
        readUserWork() === 'none' && !deps.holdsUnsaved() && !(await objections.ask()),
      getScreensaverActive: () => system.power.isScreensaverOn(),
      getScreenLocked: deps.isLocked,
      getSystemIdleSeconds: () => system.power.idleSeconds(),
    },
    readUserWork,
    async readLocalExecInflightCount() {
      const daemon = readDiscovery(daemonFiles.discoveryPath);
      return daemon && isProcessAlive(daemon.pid) ? (daemon.inflightCount ?? 0) : 0;
    },
    keepLocalExecWork() {
      const lease = JSON.stringify({ until: clock.now() + DAEMON_LEASE_MS });
      const written = attemptSync(() => writeFileAtomicSync(daemonFiles.updateLeasePath, lease));
      if (!written.ok) reportDesktopEdgeFailure('update', 'daemon-lease', written.error);
    },
    reports,
    onStatus(status) {
      core.emitToPages('update-status-changed', status);
      menu?.reinstallIfUpdateItemChanged();
    },
    log,
  });
  if (system.menu)
    menu = installApplicationMenu({
      menu: system.menu,
      appName: facts.appName,
      texts,
      readUpdateState: () => updater.getStatus().state,
      checkForUpdates: () => void updater.checkForUpdates('explicit'),
      focusMainWindow: () => core.mainWindows.current()?.focus(),
      emitRestartToUpdate: (wish) => core.emitToPages('restart-to-update', wish),
      quit: () => core.quitCauses.quitFor('quit_command'),
    });
  core.language.onChanged(() => menu?.reinstall());
  return { updater, menu, objections };
}

/** Without the maker's repository, the package manager knows of no updates. */
function candidateReader(install: LinuxInstallKind | null) {
  if (install?.kind !== 'package-managed' || !install.hasPackageRepo) return undefined;
  return (signal: AbortSignal) => probePackageManagerCandidate(install.packageFormat, { signal });
}

function readPolicy(experiments: UpdatesDeps['experiments']): UpdatePolicy {
  const quietly = { disableExposureLog: true };
  const { managedTrack, minimumVersion, longestBuildAgeDays } = experiments.getDynamicConfig(
    'tamb_desktop_updates',
    quietly,
  );
  return {
    managedTrack: managedTrack || null,
    unlocksInternalTracks: experiments.checkFeatureGate('tamb_internal_update_tracks', quietly),
    minimumVersion: minimumVersion || null,
    longestBuildAgeDays: longestBuildAgeDays || null,
    isLive: !experiments.isAuthenticatedBootstrapPending(),
  };
}
