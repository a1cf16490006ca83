import { dirname } from 'node:path';
import { findHomeFolder, isFolderPrefix, pathsDownTo, realLocationOf } from './paths.ts';

/**
 * Every path from which the app starts, now or after an update, that a command could reach if it may write the
 * `writable` folders. A command that changes one of them is out of the sandbox at the next start.
 */
export function appPathsOf(
  helper: string,
  writable: readonly string[],
  program = process.execPath,
  { APPIMAGE, APPDIR }: NodeJS.ProcessEnv = process.env,
): string[] {
  const [code, node] = [helper, program].map(realLocationOf) as [string, string];
  const folder = pathsDownTo(dirname(code)).findLast((path) => isFolderPrefix(path, node)) ?? '/';
  const home = findHomeFolder();
  // In development, Node may come from elsewhere.
  if (isFolderPrefix(folder, home ?? '/')) return [dirname(code), node];
  // Programs that an AppImage starts inherit its variables, so these may belong to another app.
  if (!APPIMAGE || !APPDIR || realLocationOf(APPDIR) !== folder) return [folder];
  // The app's single file unpacks its builds side by side.
  const builds = dirname(folder);
  const beside = realLocationOf(dirname(APPIMAGE));
  // A command whose home folder is a stand-in doesn't see what an update puts into the real one meanwhile.
  if (beside === home) return [builds, APPIMAGE];
  // Anywhere else, the whole folder has to be protected, since neither the update nor the new file is there yet.
  const isInReach = writable.some((path) => isFolderPrefix(realLocationOf(path), beside));
  return isInReach ? [builds, beside] : [builds];
}
