import { execFile, spawn } from 'node:child_process';
import { dirname, join } from 'node:path';
import { promisify } from 'node:util';
import { reportDesktopEdgeFailureClass } from '../../../../foundation/errors/edgeFailures.ts';
import type { HostCore } from '../../../../main-core/hostCore.ts';
import type { LinuxInstallKind } from '../../../../main-core/environment/installKind.ts';
import { argumentsOfNextStart } from '../../../../main-core/startup/nextStart.ts';
import { createKeptZipStore } from './mac/keptZips.ts';
import type { SquirrelFeedServer } from './mac/squirrelFeedServer.ts';
import { createAppImageUpdater } from './appImageUpdater.ts';
import { captureShipItDiagnostics, type ShipItFacts } from './mac/macApplyDiagnostics.ts';
import { shipItFolder, shipItLog } from './mac/shipItRequest.ts';
import { createWindowsInstallerUpdater } from './windowsInstaller.ts';
import { createMacBuilds } from './mac/macBuilds.ts';
import { createParkedBuilds } from './parkedBuilds.ts';
import { openShipIt } from './mac/shipIt.ts';
import type { UpdateOptions } from '../updateContext.ts';

export interface PlatformInstaller extends Pick<UpdateOptions, 'createInstaller' | 'stagingPrefix'> {
  /** False for an AppImage in a folder that the user can't write to. */
  canReplaceApp: boolean;
  reportShipItDiagnostics?: (facts: ShipItFacts) => void;
}

const runProgram = promisify(execFile);

/** How this system replaces the running app. */
export function platformInstallerOf(
  core: Pick<HostCore, 'runtime' | 'folders' | 'environment' | 'crashReports'>,
  install: LinuxInstallKind | null,
  { log, feedServer }: { log(line: string): void; feedServer: SquirrelFeedServer },
): PlatformInstaller {
  const { facts, life } = core.runtime;
  const { userData } = core.folders;
  const stagingPrefix = join(userData, 'update-staging-');

  if (install?.kind === 'appimage') {
    const appImage = createAppImageUpdater({
      appImagePath: install.appImagePath,
      log,
      relaunch: (program, args) => life.startAgain({ program, args: [...args] }),
      relaunchArgs: argumentsOfNextStart(facts),
      quitApp: life.quit,
    });
    return {
      createInstaller: (context) => createParkedBuilds(context, { appImage }),
      stagingPrefix: appImage.stagingFolderPrefix,
      canReplaceApp: appImage.canReplace(),
    };
  }
  if (facts.platform === 'win32') {
    const { localAppDataDir } = core.environment;
    let isSessionEnding = false;
    life.onSystemShutdown(() => (isSessionEnding = true));
    const windows = createWindowsInstallerUpdater({
      isSessionEnding: () => isSessionEnding,
      perUserInstall: localAppDataDir !== undefined && facts.program.startsWith(localAppDataDir),
      runPowerShell: async (args) => (await runProgram('powershell.exe', args)).stdout,
      quitApp: life.quit,
      log,
      startDetached: (path, args, onError) =>
        spawn(path, args, { detached: true, stdio: 'ignore' }).on('error', onError).unref(),
    });
    return {
      createInstaller: (context) => createParkedBuilds(context, { windows }),
      stagingPrefix,
      canReplaceApp: true,
    };
  }
  const framework = life.macUpdater;
  if (!framework) return { createInstaller: null, stagingPrefix, canReplaceApp: false };
  const home = life.folder('home');
  // The system tells each app that it opens.
  const bundleId = process.env.__CFBundleIdentifier ?? facts.appName;
  const shipIt = openShipIt({ bundleId, bundleFolder: dirname(dirname(dirname(facts.program))), home });
  return {
    createInstaller: (context) =>
      createMacBuilds(context, {
        framework,
        feedServer,
        keptZips: createKeptZipStore(join(userData, 'kept-updates')),
        shipIt,
        onApplyRejected: () => reportDesktopEdgeFailureClass('update', 'apply-rejected', 'Error'),
      }),
    stagingPrefix,
    canReplaceApp: true,
    reportShipItDiagnostics: (about) =>
      void captureShipItDiagnostics(
        {
          crashReports: core.crashReports,
          log,
          logPath: shipItLog(shipItFolder(bundleId, home)),
          executable: facts.program,
          home,
        },
        about,
      ),
  };
}
