import { dirname } from 'node:path';
import { findHomeFolder, liesIn, pathsDownTo, realLocationOf } from './paths.ts';

/**
 * All from which the app starts, now or after an update, as far as a command could reach it that may write these
 * folders. Whoever changes one of them is out of the sandbox by then.
 */
export function appPathsOf(
  helper: string,
  writable: readonly string[],
  program = process.execPath,
  { APPIMAGE, APPDIR }: NodeJS.ProcessEnv = process.env,
): string[] {
  const [code, node] = [helper, program].map(realLocationOf) as [string, string];
  const folder = pathsDownTo(dirname(code)).findLast((path) => liesIn(path, node)) ?? '/';
  const home = findHomeFolder();
  // In development, Node may come from elsewhere.
  if (liesIn(folder, home ?? '/')) return [dirname(code), node];
  // Programs that such a file starts inherit its variables, so they may speak of another.
  if (!APPIMAGE || !APPDIR || realLocationOf(APPDIR) !== folder) return [folder];
  // The builds of the single file lie side by side.
  const builds = dirname(folder);
  const beside = realLocationOf(dirname(APPIMAGE));
  // The home folder's stand-in shows no command what an update puts there while it runs.
  if (beside === home) return [builds, APPIMAGE];
  // Elsewhere nothing but the whole folder can be kept from it, since neither the update nor the new file is there yet.
  const isInReach = writable.some((path) => liesIn(realLocationOf(path), beside));
  return isInReach ? [builds, beside] : [builds];
}
