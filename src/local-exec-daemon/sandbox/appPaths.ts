import { readdirSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { attemptSync } from '../../foundation/attemptSync.ts';
import { findHomeFolder, liesIn, pathsDownTo, realLocationOf } from './paths.ts';

/** An update waits in such a folder beside the single file that it will replace. */
const UPDATE_PREFIX = '.tamb-update-';

/** All from which the app starts, now or after an update. Whoever writes there is out of the sandbox by then. */
export function appPathsOf(
  helper: string,
  program = process.execPath,
  { APPIMAGE, APPDIR }: NodeJS.ProcessEnv = process.env,
): string[] {
  const [code, node] = [helper, program].map(realLocationOf) as [string, string];
  const folder = pathsDownTo(dirname(code)).findLast((path) => liesIn(path, node)) ?? '/';
  // In development, Node may come from elsewhere.
  if (liesIn(folder, findHomeFolder() ?? '/')) return [dirname(code), node];
  // Programs that such a file starts inherit its variables, so they may speak of another.
  if (!APPIMAGE || !APPDIR || realLocationOf(APPDIR) !== folder) return [folder];
  const beside = dirname(APPIMAGE);
  const names = attemptSync(() => readdirSync(beside).filter((name) => name.startsWith(UPDATE_PREFIX)));
  // The builds of the single file lie side by side.
  return [dirname(folder), APPIMAGE, ...(names.ok ? names.value : []).map((name) => join(beside, name))];
}
