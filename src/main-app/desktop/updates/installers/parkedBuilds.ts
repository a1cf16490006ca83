import { errorMessage } from '../../../../foundation/errors/errorText.ts';
import type { AppImageUpdater } from './appImageUpdater.ts';
import type { WindowsInstallerUpdater } from './windowsInstaller.ts';
import { removeUpdateFile } from '../download/stagingFolderPerRun.ts';
import type { BuildInstaller, UpdateContext } from '../updateContext.ts';
import { UpdateFailureError } from '../updateFailure.ts';

type Ways = { appImage: AppImageUpdater } | { windows: WindowsInstallerUpdater };

/** On Windows and for AppImages, the downloaded file waits until the app quits. */
export function createParkedBuilds(context: UpdateContext, ways: Ways): BuildInstaller {
  const { marker, clock, reports } = context.options;
  const windows = 'windows' in ways ? ways.windows : null;
  const installer = 'windows' in ways ? ways.windows : ways.appImage;
  let isQuittingToInstall = false;
  let hasLaunched = false;

  const parkedPath = () => context.staged?.path ?? null;
  const removeParked = () => {
    const path = parkedPath();
    if (path !== null) void removeUpdateFile(path, 'staged-cleanup');
  };
  const installsOnQuit = () =>
    parkedPath() !== null && (isQuittingToInstall || !windows || windows.canInstallUnasked());

  return {
    mechanism: windows ? 'nsis' : 'appimage',
    fileType: windows ? 'exe' : 'AppImage',
    needsDigest: !windows,
    async stage({ path, version, track }, signal) {
      context.note({ type: 'staging', version });
      try {
        await windows?.verifySignature(path);
      } catch (error) {
        await removeUpdateFile(path, 'installer-cleanup');
        throw new UpdateFailureError(
          { kind: 'installer_signature_invalid' },
          `Installer signature verification failed: ${errorMessage(error)}`,
          error,
        );
      }
      if (signal.aborted || context.effectiveTrack() !== track) {
        await removeUpdateFile(path, 'installer-cleanup');
        if (!signal.aborted) context.note({ type: 'check-ended' });
        return;
      }
      removeParked();
      context.records.noteStaged(version);
      context.note({ type: 'staged', build: { version, path, stagedAtMs: clock.now() } });
    },
    refusalOf(trigger) {
      if (hasLaunched) return { status: 'not-ready' };
      if (parkedPath() === null) return { status: 'no-staged-installer' };
      if (isQuittingToInstall) return { status: trigger === 'explicit' ? 'requested' : 'not-ready' };
      return null;
    },
    async restart(version, trigger) {
      context.records.noteRequested(version, trigger);
      isQuittingToInstall = true;
      installer.quit();
      return { status: 'requested' };
    },
    isRestarting: () => isQuittingToInstall,
    discard() {
      removeParked();
      isQuittingToInstall = false;
    },
    async withdraw(targetVersion) {
      reports.reportOutcome({ outcome: 'held_by_feed', phase: 'ready', targetVersion });
    },
    installsOnQuit,
    installOnQuit() {
      const { staged } = context;
      if (!staged?.path || hasLaunched || !installsOnQuit()) return;
      const { path, version } = staged;
      if (!isQuittingToInstall) context.records.noteRequested(version, 'quit');
      hasLaunched = true;
      marker.recordSpawned();
      installer.installOnQuit(path, {
        forceRun: isQuittingToInstall,
        onSpawnError: marker.recordSpawnFailed,
      });
    },
    // An AppImage has left the folder before the app ends.
    usesStagingFolder: () => windows !== null && parkedPath() !== null,
    dispose() {},
  };
}
