import { chmodSync, lstatSync, mkdtempSync, renameSync, rmSync, rmdirSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { attemptSync } from '../../../../foundation/attemptSync.ts';
import { errorMessage } from '../../../../foundation/errors/errorText.ts';
import type { ParkedInstaller } from './parkedInstaller.ts';

export interface AppImageUpdaterOptions {
  appImagePath: string;
  log(line: string): void;
  /** Starts the program once this process has ended. */
  relaunch(program: string, args: readonly string[], onError: (error: unknown) => void): void;
  relaunchArgs: readonly string[];
  quitApp(): void;
}

export interface AppImageUpdater extends ParkedInstaller {
  /** Folders of this name lie beside the AppImage, since a file can only be swapped within one file system. */
  readonly stagingFolderPrefix: string;
  /** Whether another file can be put in its place. It often can't where an administrator has installed it. */
  canReplace(): boolean;
}

export function createAppImageUpdater(options: AppImageUpdaterOptions): AppImageUpdater {
  const { appImagePath, log, relaunch, relaunchArgs, quitApp } = options;
  const stagingFolderPrefix = join(dirname(appImagePath), '.tamb-update-');
  const isStillThere = () => attemptSync(() => lstatSync(appImagePath).isFile());

  const replaceBy = (stagedPath: string) => {
    const isFile = isStillThere();
    if (!isFile.ok || !isFile.value) throw new Error(`${appImagePath} is no longer a regular file`);
    chmodSync(stagedPath, 0o755);
    renameSync(stagedPath, appImagePath);
  };

  return {
    stagingFolderPrefix,
    canReplace() {
      const tried = attemptSync(() => rmdirSync(mkdtempSync(stagingFolderPrefix)));
      const isFile = isStillThere();
      return tried.ok && isFile.ok && isFile.value;
    },
    installOnQuit(stagedPath, { forceRun, onSpawnError }) {
      try {
        replaceBy(stagedPath);
        log(`Replaced ${appImagePath}${forceRun ? '; relaunching after exit' : ''}`);
      } catch (error) {
        log(`AppImage replace failed: ${errorMessage(error)}`);
        attemptSync(() => rmSync(stagedPath, { force: true }));
        onSpawnError(error);
        const isFile = isStillThere();
        if (!forceRun || !isFile.ok || !isFile.value) return;
        log(`Relaunching the installed build at ${appImagePath} after exit`);
      }
      // A user who just quits hasn't asked for another start.
      if (!forceRun) return;
      const noteRelaunchFailed = (error: unknown) => {
        log(`AppImage relaunch failed: ${errorMessage(error)}`);
        onSpawnError(error);
      };
      try {
        relaunch(appImagePath, relaunchArgs, noteRelaunchFailed);
      } catch (error) {
        noteRelaunchFailed(error);
      }
    },
    quit: quitApp,
  };
}
